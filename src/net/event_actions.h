/*
 * Defines the server actions for live events: finding an opponent, starting and finishing an event
 * battle, entering an event, claiming its rewards, refilling a restriction and skipping a step.
 * Each request carries an EventId that selects the event. The responses build on MissionStart and
 * MissionReward, so code that handles those base types can handle event battles and rewards, too.
 * EventActions offers a member for each request, and EventRequests lists the request types.
 */
#pragma once

#include "data/battle_record.h"
#include "net/battle_responses.h"
#include "net/net_actions.h"

namespace App::Net::Api {

// Shares its response type with PvP. The Candidate in it can be unset, so handlers have to check
// it.
struct GetEventCandidateRequest : Action<"get_event_candidate", GetPvpCandidateResponse, Transient> {
  std::string EventId;
  FIELDS(EventId)
};

struct StartEventMissionResponse : MissionStart {
  int Seed = 0;
  // Can be unset, so check it before use.
  std::optional<Usr::Data::UserInfo> GeneratedEnemy;
  FIELDS_WITH_BASE(MissionStart, Required("seed", Seed), Named("generatedEnemy", GeneratedEnemy))
};
struct StartEventMissionRequest : Action<"start_event_mission", StartEventMissionResponse, Transient> {
  std::string EventId;
  int TeamIndex = 0;
  FIELDS(EventId, TeamIndex)
};

// Inherits IsUnconfirmed from MissionReward, so check that before treating the battle as counted.
// The JSON keys are given as text and differ from the member names: HunterKills is read from
// "hunterPoints". Renaming a member doesn't change what is read.
struct FinishEventMissionResponse : MissionReward {
  int DamageDone = 0;
  Lib::DbDictionary<std::string, int> HunterKills;
  FIELDS_WITH_BASE(MissionReward, Named("damageDoneToEnemyPlayer", DamageDone), Named("hunterPoints", HunterKills))
};
struct FinishEventMissionRequest : Action<"finish_event_mission", FinishEventMissionResponse, DelaysWorldChange> {
  std::string EventId;
  Battle::MissionRecordData Record;
  std::string BattleKey;
  FIELDS(EventId, Record, BattleKey)
};

struct EnterLiveOpsEventRequest : Action<"enter_live_ops_event", EmptyResponse> {
  std::string EventId;
  FIELDS(EventId)
};

struct ClaimLiveOpsRewardResponse : MissionReward {
  int RewardTierIndex = 0;
  FIELDS_WITH_BASE(MissionReward, Named("rewardTierIndex", RewardTierIndex))
};
struct ClaimLiveOpsRewardRequest : Action<"claim_live_ops_reward", ClaimLiveOpsRewardResponse, DelaysWorldChange> {
  std::string EventId;
  FIELDS(EventId)
};

struct RefillLiveOpsRestrictionRequest : Action<"refill_live_ops_restriction", EmptyResponse, DelaysWorldChange> {
  std::string EventId;
  FIELDS(EventId)
};

// Has just the fields of MissionReward, under a type of its own for this action.
struct SkipLiveOpsStepResponse : MissionReward {
  FIELDS_WITH_BASE(MissionReward)
};
struct SkipLiveOpsStepRequest : Action<"skip_live_ops_step", SkipLiveOpsStepResponse, DelaysWorldChange> {
  std::string EventId;
  FIELDS(EventId)
};

using EventRequests =
    ActionList<GetEventCandidateRequest, StartEventMissionRequest, FinishEventMissionRequest, EnterLiveOpsEventRequest,
               ClaimLiveOpsRewardRequest, RefillLiveOpsRestrictionRequest, SkipLiveOpsStepRequest>;

}  // namespace App::Net::Api

namespace App::Net {

// Live events and their battles.
class EventActions : public ActionGroup {
public:
  using ActionGroup::ActionGroup;

  Call<Api::GetEventCandidateRequest, &Api::GetEventCandidateRequest::EventId> GetEventCandidate{this};
  Call<Api::StartEventMissionRequest, &Api::StartEventMissionRequest::EventId,
       &Api::StartEventMissionRequest::TeamIndex>
      StartEventMission{this};
  // BattleKey is in the request but isn't a parameter, so callers can't set it here. The record is
  // taken by value, so a caller that no longer needs its copy can move it in.
  void FinishEventMission(const std::string& eventId, Battle::MissionRecordData record,
                          ResponseHandler<Api::FinishEventMissionResponse> onResponse);
  Call<Api::EnterLiveOpsEventRequest, &Api::EnterLiveOpsEventRequest::EventId> EnterLiveOpsEvent{this};
  Call<Api::ClaimLiveOpsRewardRequest, &Api::ClaimLiveOpsRewardRequest::EventId> ClaimLiveOpsReward{this};
  Call<Api::RefillLiveOpsRestrictionRequest, &Api::RefillLiveOpsRestrictionRequest::EventId> RefillLiveOpsRestriction{
      this};
  Call<Api::SkipLiveOpsStepRequest, &Api::SkipLiveOpsStepRequest::EventId> SkipLiveOpsStep{this};
};

}  // namespace App::Net
