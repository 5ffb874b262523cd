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

// A player on the arena's ladder. A tap opens their page.
class LeaderboardItem final : public MemberItem {
public:
  RequiredRef<Engine::Label> Trophies;
  RequiredRef<Engine::Image> PositionImage;  // The medal of one of the first.
  std::vector<Ref<const Engine::Sprite>> PositionSprites;
  Ref<Engine::Object> VipBadge;
  FIELDS_WITH_BASE(MemberItem, Trophies, PositionImage, PositionSprites, VipBadge)

  void Init(const Net::Api::GetLeaderboardResponse::Record& record, int index);
};

// One league on the ladder. Its players are asked for when it is first opened: those whom the player is ranked with, or
// everybody in another league.
class LeagueController final : public Engine::Component {
public:
  using Record = Net::Api::GetLeaderboardResponse::Record;

  RequiredRef<Lib::Ui::Comp::CButton> Header;
  RequiredRef<Engine::Image> Bg, Image;
  RequiredRef<Engine::Label> LeagueName, TrophiesInterval, LeagueNumber;
  RequiredRef<Engine::Object> Container, Arrow;
  std::vector<std::string> Styles;  // Of the headers, in turn.
  float RowHeight = 92;
  FIELDS(Header, Bg, Image, LeagueName, TrophiesInterval, LeagueNumber, Container, Arrow, Styles, RowHeight)

  ::Event<LeagueController&> Opened;  // By a tap, with its players.

  void Init(const Db::LeagueDefinition& league, int leagueIndex, bool isPlayerLeague);
  void Open(bool byTap, std::function<void()> onOpened = {});
  void Close();
  void OnGetLeaderboards(const Net::Api::GetLeaderboardResponse& reply);

  bool IsOpen() const { return isOpen; }
  int LeagueIndex() const { return index; }
  std::vector<Record>& Records() { return records; }
  int GetLeaderboardItemIndex(std::string_view playerId) const;  // -1 for none.
  int PlayersPosition() const { return playersPosition; }        // From 1, also of who isn't among the best.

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

// "LeaderboardWindow": the arena's leagues, the highest on top, and in them those who play there. However many they
// are, there is only a screenful of rows.
class LeaderboardWindowController final : public Lib::Ui::WindowController {
public:
  struct ArenaContentControllerParams {
    std::optional<Net::Api::GetLeaderboardResponse> Response;  // The player's own league, if somebody knows it already.
  };

  RequiredRef<Engine::ScrollView> ScrollRect;
  RequiredRef<Engine::Object> LeaguePrefab, LeaderboardItemPrefab;
  RequiredRef<Lib::Ui::Comp::CButton> ProfileButton, InviteFriends;
  RequiredRef<Lib::Ui::Comp::CButton> SocialButton;  // To the ladder of the phone's game service.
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
  void ShowStatus();
  void ScrollToPlayer();
  Engine::Coroutine ScrollToLeague(Ref<LeagueController> league);
  float OffsetOf(const LeagueController& league, int row) const;  // That brings it into view, from 1 at the top to 0.
  void HideWhileCovered();
  void OnEventReceived(const Lib::Ui::Evt::Event& event);

  std::vector<Ref<LeagueController>> leagues;  // The highest first.
  int currentLeagueIndex = 0;
  std::map<RowKey, Ref<LeaderboardItem>> rows;  // Those that can be seen.
  std::vector<Ref<LeaderboardItem>> rowPool;
};

}  // namespace App::Ui
