/*
 * Defines the requests and responses for battles, and the group of calls that sends them. Missions
 * and arena battles take two steps: a start request, and a finish request that carries the record
 * of the battle. The start requests are Transient and are lost if the game is closed, whereas the
 * finish requests are kept until they are sent. Each request also has to be in BattleRequests, or
 * ActionType::ForRequest throws when it is used.
 */
#pragma once

#include "data/battle_record.h"
#include "net/battle_responses.h"
#include "net/net_actions.h"

namespace App::Net::Api {

struct StartMissionResponse : MissionStart {
  int Seed = 0;  // Not in FIELDS: the game generates its own seed.
  FIELDS_WITH_BASE(MissionStart)
};
struct StartMissionRequest : Action<"start_mission", StartMissionResponse, Transient> {
  std::string LevelId;
  int TeamIndex = 0;
  OptionalText FriendId;
  bool PveCamp = false;
  FIELDS(LevelId, TeamIndex, FriendId, PveCamp)
};

struct FinishMissionResponse : MissionReward {
  FIELDS_WITH_BASE(MissionReward)
};
struct FinishMissionRequest : Action<"finish_mission", FinishMissionResponse, DelaysWorldChange> {
  std::string LevelId;
  Battle::MissionRecordData Record;
  std::string BattleKey;  // The record's signature.
  bool PveCamp = false;
  FIELDS(LevelId, Record, BattleKey, PveCamp)
};
// Sends a level and a count instead of a battle record. It shares the response type of
// FinishMissionRequest but not the DelaysWorldChange trait, so a restart doesn't wait until the
// player has seen this result.
struct DoMissionRequest : Action<"do_mission", FinishMissionResponse> {
  std::string LevelId;
  int Count = 0;
  FIELDS(LevelId, Count)
};

struct GetPvpCandidateRequest : Action<"get_pvp_candidate", GetPvpCandidateResponse, Transient> {
  std::string Arena;
  bool Refresh = false;
  std::string MissionId;
  bool Map = false;
  bool AdWatched = false;
  FIELDS(Arena, Refresh, MissionId, Map, AdWatched)
};

struct StartPvpMissionResponse : MissionStart {
  int64_t PvpMissionId = 0;  // Has to be sent back in FinishPvpMissionRequest.
  // Required here, unlike in StartMissionResponse, where the server's seed isn't read.
  int Seed = 0;
  FIELDS_WITH_BASE(MissionStart, Required("pvpMissionId", PvpMissionId), Required("seed", Seed))
};
struct StartPvpMissionRequest : Action<"start_pvp_mission", StartPvpMissionResponse, Transient> {
  std::string Arena;
  OptionalText EnemyKey;
  int TeamIndex = 0;
  int MessageIndex = 0;
  FIELDS(Arena, EnemyKey, TeamIndex, MessageIndex)
};

struct FinishPvpMissionRequest : Action<"finish_pvp_mission", FinishPvpMissionResponse, DelaysWorldChange> {
  std::string Arena;
  Battle::MissionRecordData Record;
  // Taken from the StartPvpMissionResponse of the same battle, so the caller has to keep it until
  // the battle ends.
  int64_t PvpMissionId = 0;
  std::string BattleKey;
  FIELDS(Arena, Record, PvpMissionId, BattleKey)
};

struct StartSyncPvpMissionResponse : ActionResponse {
  std::string BattleUrl;
  bool ExpiredFacebookToken = false;
  bool NoFacebookFriends = false;
  FIELDS(Named("url", BattleUrl), Named("expiredToken", ExpiredFacebookToken),
         Named("noFacebookFriends", NoFacebookFriends))
};
// Starts a real-time match. The opponent is a friend if `Facebook` is true.
struct StartSyncPvpMissionRequest : Action<"start_sync_pvp_mission", StartSyncPvpMissionResponse, Transient> {
  OptionalText Arena;
  bool Facebook = false;
  FIELDS(Arena, Facebook)
};
// Has no fields, so the request itself doesn't say which match to cancel.
struct CancelSyncPvpMissionRequest : Action<"cancel_sync_pvp_mission", EmptyResponse, Transient> {
  FIELDS()
};

struct FinishMapLeagueResponse : ActionResponse {
  Db::Reward Reward;
  std::string ChestType;
  FIELDS(Named("reward", Reward), Named("chestType", ChestType))
};
struct FinishMapLeagueRequest : Action<"finish_map_league", FinishMapLeagueResponse, DelaysWorldChange> {
  FIELDS()
};

using BattleRequests = ActionList<StartMissionRequest, FinishMissionRequest, DoMissionRequest, GetPvpCandidateRequest,
                                  StartPvpMissionRequest, FinishPvpMissionRequest, StartSyncPvpMissionRequest,
                                  CancelSyncPvpMissionRequest, FinishMapLeagueRequest>;

}  // namespace App::Net::Api

namespace App::Net {

// Battles on the map and in the arena, and their opponents.
class BattleActions : public ActionGroup {
public:
  using ActionGroup::ActionGroup;

  // The member pointers select the request fields that the caller passes. FriendId isn't among
  // them, so it stays unset and is sent as null.
  Call<Api::StartMissionRequest, &Api::StartMissionRequest::LevelId, &Api::StartMissionRequest::PveCamp,
       &Api::StartMissionRequest::TeamIndex>
      StartMission{this};
  // A method instead of a Call, because the request needs more than the caller passes: BattleKey
  // has to match the record and isn't a parameter.
  void FinishMission(const std::string& levelId, bool pveCamp, Battle::MissionRecordData record,
                     ResponseHandler<Api::FinishMissionResponse> onResponse);
  Call<Api::DoMissionRequest, &Api::DoMissionRequest::LevelId, &Api::DoMissionRequest::Count> DoMissionWithTicket{this};
  Call<Api::FinishMapLeagueRequest> FinishMapLeague{this};
  Call<Api::GetPvpCandidateRequest, &Api::GetPvpCandidateRequest::Arena, &Api::GetPvpCandidateRequest::Refresh,
       &Api::GetPvpCandidateRequest::MissionId, &Api::GetPvpCandidateRequest::Map,
       &Api::GetPvpCandidateRequest::AdWatched>
      GetPvpCandidate{this};
  // EnemyKey and MessageIndex aren't listed, so they keep their defaults, null and 0.
  Call<Api::StartPvpMissionRequest, &Api::StartPvpMissionRequest::Arena, &Api::StartPvpMissionRequest::TeamIndex>
      StartPvpMission{this};
  // `win` isn't sent: the server determines the winner from the record.
  void FinishPvpMission(const std::string& arena, int64_t pvpMissionId, bool win, Battle::MissionRecordData record,
                        ResponseHandler<Api::FinishPvpMissionResponse> onResponse);
  Call<Api::StartSyncPvpMissionRequest, &Api::StartSyncPvpMissionRequest::Arena> StartSyncPvpMission{this};
  // Uses the same request as StartSyncPvpMission, which passes just the arena and so leaves
  // `Facebook` false.
  void StartFacebookSyncPvpMission(ResponseHandler<Api::StartSyncPvpMissionResponse> onResponse);
  Call<Api::CancelSyncPvpMissionRequest> CancelSyncPvpMission{this};
};

}  // namespace App::Net
