#pragma once

#include "data/battle_record.h"
#include "data/mission_records.h"
#include "data/reward.h"
#include "data/user_info.h"
#include "net/action.h"

// Into a battle and out of it: missions, opponents, live events and their leaderboards.
namespace App::Net::Api {

// Where a battle is fought.
struct MissionStart : ActionResponse {
  std::string MissionTemplate;
  Db::MissionEnvSetup EnvSetup;
  FIELDS(Named("missionTemplate", MissionTemplate), Named("environment", EnvSetup.EnvironmentId),
         Required("envLength", EnvSetup.Length), Named("envMissionId", EnvSetup.EnvMissionId))
};

// What a battle brought.
struct MissionReward : ActionResponse {
  Db::Reward Reward;
  std::string ChestType;
  FIELDS(Named("content", Reward), Named("chestType", ChestType))
};

struct StartMissionResponse : MissionStart {
  int Seed = 0;  // The game picks its own.
  FIELDS_AFTER(MissionStart)
};
struct StartMissionRequest : Action<"start_mission", StartMissionResponse, ForNow> {
  std::string LevelId;
  int TeamIndex = 0;
  MaybeText FriendId;
  bool PveCamp = false;
  FIELDS(LevelId, TeamIndex, FriendId, PveCamp)
};

struct FinishMissionResponse : MissionReward {
  FIELDS_AFTER(MissionReward)
};
struct FinishMissionRequest : Action<"finish_mission", FinishMissionResponse, DelaysWorldChange> {
  std::string LevelId;
  Battle::MissionRecordData Record;
  std::string BattleKey;  // The record's signature.
  bool PveCamp = false;
  FIELDS(LevelId, Record, BattleKey, PveCamp)
};
struct DoMissionRequest : Action<"do_mission", FinishMissionResponse> {
  std::string LevelId;
  int Count = 0;
  FIELDS(LevelId, Count)
};

struct GetPvpCandidateResponse : ActionResponse {
  std::optional<Usr::Data::UserInfo> Candidate;
  FIELDS(Named("candidate", Candidate))
};
struct GetPvpCandidateRequest : Action<"get_pvp_candidate", GetPvpCandidateResponse, ForNow> {
  std::string Arena;
  bool Refresh = false;
  std::string MissionId;
  bool Map = false;
  bool AdWatched = false;
  FIELDS(Arena, Refresh, MissionId, Map, AdWatched)
};

struct StartPvpMissionResponse : MissionStart {
  int64_t PvpMissionId = 0;  // Goes back when the battle is over.
  int Seed = 0;
  FIELDS_AFTER(MissionStart, Required("pvpMissionId", PvpMissionId), Required("seed", Seed))
};
struct StartPvpMissionRequest : Action<"start_pvp_mission", StartPvpMissionResponse, ForNow> {
  std::string Arena;
  MaybeText EnemyKey;
  int TeamIndex = 0;
  int MessageIndex = 0;
  FIELDS(Arena, EnemyKey, TeamIndex, MessageIndex)
};

struct FinishPvpMissionResponse : MissionReward {
  int Trophies = 0;
  bool NewLeagueReached = false;
  std::optional<Db::Reward> LeagueReward;  // Only with a new league.
  int slotId = -1;                         // Where the chest lies that was won.
  FIELDS_AFTER(MissionReward, Required("trophies", Trophies), Required("newLeagueReached", NewLeagueReached),
               Named("leagueReward", LeagueReward), Named("slotId", slotId))
  void AfterRead(JsonView) {
    if (!NewLeagueReached) LeagueReward.reset();
  }
};
struct FinishPvpMissionRequest : Action<"finish_pvp_mission", FinishPvpMissionResponse, DelaysWorldChange> {
  std::string Arena;
  Battle::MissionRecordData Record;
  int64_t PvpMissionId = 0;
  std::string BattleKey;
  FIELDS(Arena, Record, PvpMissionId, BattleKey)
};

// A match in real time, against a friend when it is asked for.
struct StartSyncPvpMissionResponse : ActionResponse {
  std::string BattleUrl;
  bool ExpiredFacebookToken = false;
  bool NoFacebookFriends = false;
  FIELDS(Named("url", BattleUrl), Named("expiredToken", ExpiredFacebookToken),
         Named("noFacebookFriends", NoFacebookFriends))
};
struct StartSyncPvpMissionRequest : Action<"start_sync_pvp_mission", StartSyncPvpMissionResponse, ForNow> {
  MaybeText Arena;
  bool Facebook = false;
  FIELDS(Arena, Facebook)
};
struct CancelSyncPvpMissionRequest : Action<"cancel_sync_pvp_mission", EmptyResponse, ForNow> {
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

// Live events.
struct GetEventCandidateRequest : Action<"get_event_candidate", GetPvpCandidateResponse, ForNow> {
  std::string EventId;
  FIELDS(EventId)
};

struct StartEventMissionResponse : MissionStart {
  int Seed = 0;
  std::optional<Usr::Data::UserInfo> GeneratedEnemy;
  FIELDS_AFTER(MissionStart, Required("seed", Seed), Named("generatedEnemy", GeneratedEnemy))
};
struct StartEventMissionRequest : Action<"start_event_mission", StartEventMissionResponse, ForNow> {
  std::string EventId;
  int TeamIndex = 0;
  FIELDS(EventId, TeamIndex)
};

struct FinishEventMissionResponse : MissionReward {
  int DamageDone = 0;
  Lib::DbDictionary<std::string, int> HunterKills;
  FIELDS_AFTER(MissionReward, Named("damageDoneToEnemyPlayer", DamageDone), Named("hunterPoints", HunterKills))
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
  FIELDS_AFTER(MissionReward, Named("rewardTierIndex", RewardTierIndex))
};
struct ClaimLiveOpsRewardRequest : Action<"claim_live_ops_reward", ClaimLiveOpsRewardResponse, DelaysWorldChange> {
  std::string EventId;
  FIELDS(EventId)
};

struct RefillLiveOpsRestrictionRequest : Action<"refill_live_ops_restriction", EmptyResponse, DelaysWorldChange> {
  std::string EventId;
  FIELDS(EventId)
};

struct SkipLiveOpsStepResponse : MissionReward {
  FIELDS_AFTER(MissionReward)
};
struct SkipLiveOpsStepRequest : Action<"skip_live_ops_step", SkipLiveOpsStepResponse, DelaysWorldChange> {
  std::string EventId;
  FIELDS(EventId)
};

// Leaderboards.
enum class LeaderboardTypes { Top, Cohort, League, Clans, LiveOps };
ENUM_NAMES(LeaderboardTypes, Top, Cohort, League, Clans, LiveOps)

struct GetLeaderboardResponse : ActionResponse {
  struct Record {
    std::string Key;
    std::string Id;
    std::string Nick;
    int Level = 0;
    Usr::Data::CustomizationConfig Customization;
    int Trophies = 0;
    int Position = 0;  // As the server ranks it, from 1.
    bool Vip = false;
    FIELDS(Named("key", Key), Named("id", Id), Named("nick", Nick), Required("level", Level),
           Required("visual", Customization), Required("trophies", Trophies), Named("vip", Vip))
    void AfterRead(JsonView);
  };

  std::vector<Record> Records;  // By trophies.
  int PlayersPosition = 0;
  std::string CohortId;
  FIELDS(Named("records", Records), Named("position", PlayersPosition), Named("cohortId", CohortId))
  void AfterRead(JsonView from);
};
struct GetLeaderboardRequest : Action<"get_leaderboard", GetLeaderboardResponse, ForNow> {
  MaybeText Arena;
  LeaderboardTypes Leaderboard = LeaderboardTypes::Top;
  int League = 0;
  MaybeText Event;
  bool PositionOnly = false;
  FIELDS(Arena, Leaderboard, League, Event, PositionOnly)
};

using BattleActions =
    ActionList<StartMissionRequest, FinishMissionRequest, DoMissionRequest, GetPvpCandidateRequest,
               StartPvpMissionRequest, FinishPvpMissionRequest, StartSyncPvpMissionRequest, CancelSyncPvpMissionRequest,
               FinishMapLeagueRequest, GetEventCandidateRequest, StartEventMissionRequest, FinishEventMissionRequest,
               EnterLiveOpsEventRequest, ClaimLiveOpsRewardRequest, RefillLiveOpsRestrictionRequest,
               SkipLiveOpsStepRequest, GetLeaderboardRequest>;

}  // namespace App::Net::Api
