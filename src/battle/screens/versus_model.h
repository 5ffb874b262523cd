#pragma once

#include <memory>
#include <optional>
#include <string>

#include "battle/sim/battle_models.h"
#include "data/data.h"
#include "net/battle_responses.h"
#include "net/pvp_messages.h"

namespace App::Ui {

// Passed to the versus window. Describes the battle that is about to start.
struct VersusScreenModel {
  int Seed = -1;               // The seed of a real-time match. In other battles it is -1, which means a random seed.
  bool IsPvp = false;          // The opponent is another player.
  bool AsEnemyPlayer = false;  // In the simulation, the player is the summoner on the right.
  bool IsFromSnake = false;    // The opponent is another player, and the battle is on the map.
  bool AutomaticBattleStart = false;
  bool SyncPvp = false;  // A real-time match.
  std::string Arena;     // "Map", "arena" or "Event". Empty in the campaign.
  std::string EventId;   // Only set for live event battles.
  std::string MissionId;
  std::string MissionTemplate;  // This and EnvSetup are only set in real-time matches.
  std::optional<Db::MissionEnvSetup> EnvSetup;
  std::optional<Usr::Data::UserInfo> Opponent;

  static VersusScreenModel CreateForPvEMission(std::string missionId);
  static VersusScreenModel CreateForPVPMission(std::string missionId, const Net::Api::GetPvpCandidateResponse& reply);
  static VersusScreenModel CreateForArenaMission(const Net::Api::GetPvpCandidateResponse& reply);
  static VersusScreenModel CreateForEventMission(std::string eventId, const Net::Api::GetPvpCandidateResponse& reply);
  static VersusScreenModel CreateForEventMission(std::string eventId, std::string missionId);
  static VersusScreenModel CreateForSyncPvP(const Net::PvpServer::Data::SyncPvpBattle& match, bool isPlayer2);
};

}  // namespace App::Ui

namespace App::Vis::PreBattleModels {

// Creates the battle that the versus window shows. The environment is usually added later, from the server's response.
std::shared_ptr<PreBattleModel> CreateFromVersusScreenModel(const Ui::VersusScreenModel& versus, const Db::Data& data);
// Creates a battle against the enemy of a mission, for battles that start without the versus window.
std::shared_ptr<PreBattleModel> CreateForPve(std::string missionId);
// Creates a battle between two players on one device.
std::shared_ptr<PreBattleModel> CreateForVYXoMat(const Db::Mission& mission, Usr::Data::UserInfo opponent);

Db::MissionEnvSetup GetEnvSetup(const Db::Mission& mission);

}  // namespace App::Vis::PreBattleModels
