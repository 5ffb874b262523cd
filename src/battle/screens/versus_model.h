#pragma once

#include <memory>
#include <optional>
#include <string>

#include "battle/sim/battle_models.h"
#include "data/data.h"
#include "net/battle_responses.h"
#include "net/pvp_messages.h"

namespace App::Ui {

// What the versus window is opened with: which fight is about to start, and against whom.
struct VersusScreenModel {
  int Seed = -1;               // Of a real-time match; -1 lets chance pick one.
  bool IsPvp = false;          // Against another player.
  bool AsEnemyPlayer = false;  // The player stands on the right.
  bool IsFromSnake = false;    // Another player, who waits on the map.
  bool AutomaticBattleStart = false;
  bool SyncPvp = false;  // In real time.
  std::string Arena;     // "Map", "arena" or "Event"; empty in the campaign.
  std::string EventId;   // Not empty: a battle of that live event.
  std::string MissionId;
  std::string MissionTemplate;  // This and the next of a real-time match.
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

// The battle for any fight that the versus window can show. What the server says about the place is filled in later.
std::shared_ptr<PreBattleModel> CreateFromVersusScreenModel(const Ui::VersusScreenModel& versus, const Db::Data& data);
std::shared_ptr<PreBattleModel> CreateForPve(std::string missionId);  // Without a versus window.
// Two players at one keyboard.
std::shared_ptr<PreBattleModel> CreateForVYXoMat(const Db::Mission& mission, Usr::Data::UserInfo opponent);

Db::MissionEnvSetup GetEnvSetup(const Db::Mission& mission);

}  // namespace App::Vis::PreBattleModels
