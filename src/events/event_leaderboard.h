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

// A player on an event's ladder, or the heading above those who win the same.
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
  void SetSectionTier(int tier);  // From 0; -1 hides it.
};

// "EventLeaderboardWindow" and "EventLeaderboardWindow2": who is how far in a live event, and what the best ones get.
class EventLeaderboardController final : public Lib::Ui::WindowController {
public:
  static constexpr size_t LEADERBOARD_LIMIT = 15;  // So many rows show a ladder of any length.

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
  // One row: a player, or the heading of a bracket.
  struct Entry {
    int Member = -1;
    int Section = -1;
  };
  const std::vector<Db::LadderRewards>& Brackets() const { return evtParam.EvtModel->Data().LadderRewards; }
  int GetRewardTier(int position) const;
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
