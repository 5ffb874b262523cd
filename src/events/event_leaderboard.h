#pragma once

#include <functional>
#include <vector>

#include "progress/event_model.h"
#include "rewards/event_reward.h"
#include "social/member_item.h"
#include "ui/vertical_scroll_area.h"
#include "ui/window.h"

namespace App::Ui {

struct EvtLeaderParams {
  EventModelPtr EvtModel;
  std::function<void(int position)> OnPlayerPositionUpdate = {};
};

// A row on a live event's leaderboard: either a player, or the heading of a bracket of players who get the same reward.
class EventLeaderboardMember final : public MemberItem {
public:
  RequiredRef<Engine::Label> MemberScoreTxt;
  Ref<Engine::Label> LblPosition, ShieldText;
  Ref<Engine::Image> ImgShield;
  Ref<Engine::Object> PnlSection, PnlMember;
  FIELDS_WITH_BASE(MemberItem, MemberScoreTxt, LblPosition, ShieldText, ImgShield, PnlSection, PnlMember)

  using Record = Net::Api::GetLeaderboardResponse::Record;
  void FillEventLeaderboardMember(const Record& record, std::function<void(const std::string& key)> onProfileClick);
  void FillSection(const Db::LadderRewards& bracket, int tier);
  void SetSectionTier(int tier);  // Shows the number of the bracket. `tier` is 0-based; -1 hides the number.
};

// "EventLeaderboardWindow" and "EventLeaderboardWindow2": a live event's leaderboard, and the rewards for the top
// players.
class EventLeaderboardController final : public Lib::Ui::WindowController {
public:
  // The list creates at most this many rows and reuses them while scrolling.
  static constexpr size_t LEADERBOARD_LIMIT = 15;

  RequiredRef<Engine::Object> MemberItemPrefab, LeaderRewardItemPrefab, NetLoadingWheel, PnlLeaderRewards;
  RequiredRef<Lib::Ui::VerticalScrollArea> ScrollArea;
  RequiredRef<Engine::Label> LblSegment, LblTimer;
  RequiredRef<EventLeaderboardMember> PlayersItem;
  RequiredRef<Lib::Ui::Comp::CButton> BtnClose;
  FIELDS_WITH_BASE(WindowController, MemberItemPrefab, LeaderRewardItemPrefab, NetLoadingWheel, PnlLeaderRewards,
                   ScrollArea, LblSegment, LblTimer, PlayersItem, BtnClose)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void OnLeaderboardResponse(const Net::Api::GetLeaderboardResponse& reply);
  void Created() override;
  void Paused(bool isPaused) override;

private:
  // The content of a row: the index of either a player or a bracket. The other index is -1.
  struct Entry {
    int Member = -1;
    int Section = -1;
  };
  const std::vector<Db::LadderRewards>& Brackets() const { return evtParam.EvtModel->Data().LadderRewards; }
  int GetRewardTier(int position) const;
  int GetPlayersPosition(const Net::Api::GetLeaderboardResponse& reply) const;  // 0 if the player isn't ranked yet.
  void SendRequest();
  void ShowRewards();
  void ShowTimeLeft();
  void OnItemRefresh(Engine::Object& row, int index);

  EvtLeaderParams evtParam;
  std::vector<EventLeaderboardMember::Record> records;
  std::vector<Entry> entries;
  std::vector<Ref<Engine::Object>> rows;
};

}  // namespace App::Ui
