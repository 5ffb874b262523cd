#pragma once

#include <map>
#include <optional>
#include <vector>

#include "data/chest_records.h"
#include "engine/canvas/scroll_view.h"
#include "net/leaderboard_actions.h"
#include "social/member_item.h"
#include "ui/event.h"
#include "ui/window.h"

namespace App::Ui {

// A row in the arena leaderboard. Tapping it opens the player's profile.
class LeaderboardItem final : public MemberItem {
public:
  RequiredRef<Engine::Label> Trophies;
  RequiredRef<Engine::Image> PositionImage;  // A top player's medal, shown instead of their rank.
  std::vector<Ref<const Engine::Sprite>> PositionSprites;
  Ref<Engine::Object> VipBadge;
  FIELDS_WITH_BASE(MemberItem, Trophies, PositionImage, PositionSprites, VipBadge)

  void Init(const Net::Api::GetLeaderboardResponse::Record& record, int index);
};

// A league on the leaderboard. Its players are loaded when it is first opened, unless they have been loaded in advance.
class LeagueController final : public Engine::Component {
public:
  using Record = Net::Api::GetLeaderboardResponse::Record;

  RequiredRef<Lib::Ui::Comp::CButton> Header;
  RequiredRef<Engine::Image> Bg, Image;
  RequiredRef<Engine::Label> LeagueName, TrophiesInterval, LeagueNumber;
  RequiredRef<Engine::Object> Container, Arrow;
  std::vector<std::string> Styles;  // Box styles for the header. Consecutive leagues use them in turn.
  float RowHeight = 92;
  FIELDS(Header, Bg, Image, LeagueName, TrophiesInterval, LeagueNumber, Container, Arrow, Styles, RowHeight)

  ::Event<LeagueController&> Opened;  // Raised when a tap has opened the league and its players have been loaded.

  void Init(const Db::LeagueDefinition& league, int leagueIndex, bool isPlayerLeague);
  void Open(bool byTap, std::function<void()> onOpened = {});
  void Close();
  void OnGetLeaderboards(const Net::Api::GetLeaderboardResponse& response);

  bool IsOpen() const { return isOpen; }
  int LeagueIndex() const { return index; }
  std::vector<Record>& Records() { return records; }
  int GetLeaderboardItemIndex(std::string_view playerId) const;  // Returns -1 if the player isn't listed.
  // The player's rank (1-based), even if the player isn't listed. 0 if the rank is unknown.
  int PlayersPosition() const { return playersPosition; }

  void Created() override;

private:
  void SetHeight();

  const Db::LeagueDefinition* league = nullptr;
  int index = 0;
  bool isPlayerLeague = false;
  bool isOpen = false;
  bool isLoading = false;
  float headerHeight = 0;
  int playersPosition = 0;
  std::vector<Record> records;
};

// "LeaderboardWindow": the arena leagues, highest first, each with its players. Rows are only created for visible
// players, and reused while scrolling.
class LeaderboardWindowController final : public Lib::Ui::WindowController {
public:
  struct ArenaContentControllerParams {
    // The player's own league, if it has already been loaded.
    std::optional<Net::Api::GetLeaderboardResponse> Response;
  };

  RequiredRef<Engine::ScrollView> ScrollRect;
  RequiredRef<Engine::Object> LeaguePrefab, LeaderboardItemPrefab;
  RequiredRef<Lib::Ui::Comp::CButton> ProfileButton, InviteFriends;
  // Opens the game service's leaderboard, or signs the player in to the service.
  RequiredRef<Lib::Ui::Comp::CButton> SocialButton;
  RequiredRef<Engine::Label> LeagueText, RankText, TrophiesText;
  FIELDS_WITH_BASE(WindowController, ScrollRect, LeaguePrefab, LeaderboardItemPrefab, ProfileButton, InviteFriends,
                   SocialButton, LeagueText, RankText, TrophiesText)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;
  void LateFrame() override;
  void Destroyed() override;

private:
  struct RowKey {
    LeagueController* League;
    int Index;
    auto operator<=>(const RowKey&) const = default;
  };
  LeagueController& PlayerLeague() { return *leagues[leagues.size() - 1 - size_t(currentLeagueIndex)]; }
  void ShowPlayerStatus();
  void ScrollToPlayer();
  Engine::Coroutine ScrollToLeague(Ref<LeagueController> league);
  // Returns the scroll position that shows this row, or the league's header if `row` is negative. 1 is the top of the
  // list, 0 the bottom.
  float GetScrollPosition(const LeagueController& league, int row) const;
  std::vector<RowKey> FindVisibleRows() const;  // Sorted.
  void UpdateVisibility();
  void OnEventReceived(const Lib::Ui::Evt::Event& event);

  std::vector<Ref<LeagueController>> leagues;  // Sorted, highest league first.
  int currentLeagueIndex = 0;
  std::map<RowKey, Ref<LeaderboardItem>> visibleRows;
  std::vector<Ref<LeaderboardItem>> rowPool;
};

}  // namespace App::Ui
