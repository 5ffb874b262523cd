/*
 * Defines the server actions for teams, card levels, chests and quests. Each request struct ties
 * an action name to its response type and lists the fields to send, and CardActions offers one
 * member for it. These members are Call objects that name the request fields they fill, except
 * UpdateTeam, a method whose nested lists of card ids have to become UnitSlot entries. Each
 * request type is also listed in CardRequests.
 */
#pragma once

#include "data/reward.h"
#include "net/net_actions.h"

namespace App::Net::Api {

struct UpdateTeamRequest : Action<"update_team", EmptyResponse> {
  // Pairs a card id with its slot number, so that the slot doesn't depend on the entry's position
  // in the list.
  struct UnitSlot {
    std::string Id;
    int Slot = 0;
    FIELDS(Id, Slot)
  };
  std::optional<std::vector<std::vector<UnitSlot>>> Teams;  // Unset if the teams don't change.
  // Matters even if Teams is unset: a TeamIndex of 1 then switches to team 1 and leaves the cards
  // alone.
  int TeamIndex = 0;
  FIELDS(Teams, TeamIndex)
};

struct LevelUpUnitResponse : ActionResponse {
  int XpGained = 0;
  FIELDS(Named("xpGained", XpGained))
};
struct LevelUpUnitRequest : Action<"level_up_unit", LevelUpUnitResponse> {
  std::string UnitId;
  FIELDS(UnitId)
};

// Only the reward is read from the reply. OpenChestRequest::AddRequestValues supplies the slot, so
// a request for slot 2 gives a response with SlotId 2.
struct OpenChestResponse : ActionResponse {
  Db::Reward Reward;
  int SlotId = 0;  // Not in FIELDS: copied from the request.
  FIELDS(Named("content", Reward))
};
struct OpenChestRequest : Action<"open_chest", OpenChestResponse, DelaysWorldChange> {
  int SlotId = 0;
  bool Pay = false;
  FIELDS(SlotId, Pay)
  void AddRequestValues(Response& response) const { response.SlotId = SlotId; }
};

// Reads no fields of its own from the reply. It exists to carry the request's SlotId to the
// response handler.
struct StartUnlockingChestResponse : ActionResponse {
  int SlotId = 0;  // Not in FIELDS: copied from the request.
  FIELDS()
};
struct StartUnlockingChestRequest : Action<"start_unlocking_chest", StartUnlockingChestResponse> {
  int SlotId = 0;
  FIELDS(SlotId)
  void AddRequestValues(Response& response) const { response.SlotId = SlotId; }
};

struct SpeedUpUnlockingChestRequest : Action<"speedup_unlocking_chest", EmptyResponse> {
  int SlotId = 0;
  FIELDS(SlotId)
};

struct DoubleRewardResponse : ActionResponse {
  // Can be unset, unlike the reward in OpenChestResponse, so check it before use.
  std::optional<Db::Reward> Reward;
  FIELDS(Named("reward", Reward))
};
struct DoubleRewardRequest : Action<"double_reward", DoubleRewardResponse, DelaysWorldChange> {
  std::string DoublingType;
  FIELDS(DoublingType)
};

struct ClaimQuestRewardResponse : ActionResponse {
  Db::Reward Reward;
  FIELDS(Named("content", Reward))
};
struct ClaimQuestRewardRequest : Action<"claim_quest_reward", ClaimQuestRewardResponse> {
  std::string QuestId;
  FIELDS(QuestId)
};
struct SkipQuestTaskRequest : Action<"skip_quest_task", EmptyResponse> {
  std::string QuestId;
  int TaskIndex = 0;
  FIELDS(QuestId, TaskIndex)
};

using CardRequests =
    ActionList<UpdateTeamRequest, LevelUpUnitRequest, OpenChestRequest, StartUnlockingChestRequest,
               SpeedUpUnlockingChestRequest, DoubleRewardRequest, ClaimQuestRewardRequest, SkipQuestTaskRequest>;

}  // namespace App::Net::Api

namespace App::Net {

// Teams, cards, chests and quests.
class CardActions : public ActionGroup {
public:
  using ActionGroup::ActionGroup;

  // In `teams`, an empty card id means an empty slot. If `teams` itself is empty, only switches to team `teamIndex`.
  void UpdateTeam(const std::vector<std::vector<std::string>>& teams, int teamIndex, EmptyResponseHandler onResponse);
  Call<Api::LevelUpUnitRequest, &Api::LevelUpUnitRequest::UnitId> LevelUpUnit{this};

  // Names SlotId first and Pay second. An int and a bool convert to each other implicitly, so a
  // mix-up of the two is easy to miss.
  Call<Api::OpenChestRequest, &Api::OpenChestRequest::SlotId, &Api::OpenChestRequest::Pay> OpenChest{this};
  Call<Api::StartUnlockingChestRequest, &Api::StartUnlockingChestRequest::SlotId> StartUnlockingChest{this};
  Call<Api::SpeedUpUnlockingChestRequest, &Api::SpeedUpUnlockingChestRequest::SlotId> SpeedUpUnlockingChest{this};
  Call<Api::DoubleRewardRequest, &Api::DoubleRewardRequest::DoublingType> DoubleReward{this};

  Call<Api::ClaimQuestRewardRequest, &Api::ClaimQuestRewardRequest::QuestId> ClaimQuestReward{this};
  Call<Api::SkipQuestTaskRequest, &Api::SkipQuestTaskRequest::QuestId, &Api::SkipQuestTaskRequest::TaskIndex>
      SkipQuestTask{this};
};

}  // namespace App::Net
