#pragma once

#include "data/mission_records.h"
#include "data/reward.h"
#include "data/user_info.h"
#include "net/action.h"

// Battle responses that screens pass to each other. They are separate from battle_actions.h and event_actions.h, so
// that adding an action there recompiles only the screens that send actions.
namespace App::Net::Api {

// The battlefield for a new battle.
struct MissionStart : ActionResponse {
  std::string MissionTemplate;
  Db::MissionEnvSetup EnvSetup;
  FIELDS(Named("missionTemplate", MissionTemplate), Named("environment", EnvSetup.EnvironmentId),
         Required("envLength", EnvSetup.Length), Named("envMissionId", EnvSetup.EnvMissionId))
};

// A reward, for example for a battle.
struct MissionReward : ActionResponse {
  Db::Reward Reward;
  std::string ChestType;
  bool IsUnconfirmed = false;  // True if the battle doesn't count, because the server couldn't verify it.
  FIELDS(Named("content", Reward), Named("chestType", ChestType), Named("unconfirmed", IsUnconfirmed))
};

struct FinishPvpMissionResponse : MissionReward {
  int Trophies = 0;
  bool NewLeagueReached = false;
  std::optional<Db::Reward> LeagueReward;  // Set if the player has reached a new league.
  int slotId = -1;                         // The slot with the chest that was won, or -1.
  FIELDS_WITH_BASE(MissionReward, Required("trophies", Trophies), Required("newLeagueReached", NewLeagueReached),
                   Named("leagueReward", LeagueReward), Named("slotId", slotId))
  void AfterRead(JsonView) {
    if (!NewLeagueReached) LeagueReward.reset();
  }
};

struct GetPvpCandidateResponse : ActionResponse {
  std::optional<Usr::Data::UserInfo> Candidate;
  FIELDS(Named("candidate", Candidate))
};

}  // namespace App::Net::Api
