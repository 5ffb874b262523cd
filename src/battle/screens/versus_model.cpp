/*
 * Describes an upcoming battle in two stages. The factories first build the VersusScreenModel that
 * the versus window shows, setting only the fields that their kind of battle needs. When the
 * player starts, CreateFromVersusScreenModel turns it into the PreBattleModel for the simulation
 * and settles the mode and the seed. Real-time matches are also given their mission and
 * environment here, while other battles from the versus window get them from the server's
 * response. Two more functions create battles without a versus model.
 */
#include "battle/screens/versus_model.h"

#include "data/globals.h"
#include "engine/core/random.h"

namespace App {

using Battle::BattleModes;
using Ui::VersusScreenModel;

static constexpr std::string_view MapArena = "Map";

// Everything else keeps its default, which later means the Pve mode, no arena and a random seed.
VersusScreenModel VersusScreenModel::CreateForPvEMission(std::string missionId) {
  return {.MissionId = std::move(missionId)};
}

VersusScreenModel VersusScreenModel::CreateForPVPMission(std::string missionId,
                                                         const Net::Api::GetPvpCandidateResponse& reply) {
  return {.IsPvp = true,
          .IsFromSnake = true,
          .Arena = std::string(MapArena),
          .MissionId = std::move(missionId),
          .Opponent = reply.Candidate};
}

// Sets no mission ID, because the opponent doesn't belong to a mission.
VersusScreenModel VersusScreenModel::CreateForArenaMission(const Net::Api::GetPvpCandidateResponse& reply) {
  return {.IsPvp = true, .Arena = std::string(Db::Globals::FIRST_ARENA), .Opponent = reply.Candidate};
}

VersusScreenModel VersusScreenModel::CreateForEventMission(std::string eventId,
                                                           const Net::Api::GetPvpCandidateResponse& reply) {
  // Follows the candidate instead of being a fixed true, so the model never claims another player
  // as opponent without having one.
  return {.IsPvp = reply.Candidate.has_value(),
          .Arena = std::string(Db::Globals::EVENT),
          .EventId = std::move(eventId),
          .Opponent = reply.Candidate};
}

VersusScreenModel VersusScreenModel::CreateForEventMission(std::string eventId, std::string missionId) {
  return {.Arena = std::string(Db::Globals::EVENT), .EventId = std::move(eventId), .MissionId = std::move(missionId)};
}

VersusScreenModel VersusScreenModel::CreateForSyncPvP(const Net::PvpServer::Data::SyncPvpBattle& match,
                                                      bool isPlayer2) {
  // Each device shows the other side: if this player is player 2, the opponent is Player1. Both
  // devices get the same seed from the match.
  VersusScreenModel model{.Seed = match.Seed,
                          .IsPvp = true,
                          .AsEnemyPlayer = isPlayer2,
                          .AutomaticBattleStart = true,
                          .SyncPvp = true,
                          .Arena = std::string(Db::Globals::FIRST_ARENA),
                          .Opponent = isPlayer2 ? match.Player1 : match.Player2};
  // Without a setup, the mission template stays empty and CompleteRealTimeMatch falls back to the
  // first mission.
  if (match.EnvSetup) {
    model.MissionTemplate = match.EnvSetup->MissionTemplate;
    model.EnvSetup = *match.EnvSetup;
  }
  return model;
}

namespace Vis::PreBattleModels {

// A draw of 0.25 gives 250000. The result isn't negative, so it can't be confused with -1, which
// stands for a missing seed.
static int RandomSeed() { return int(Engine::Random.Float(0, 1) * 1000000); }

Db::MissionEnvSetup GetEnvSetup(const Db::Mission& mission) {
  return {.EnvironmentId = mission.EnvironmentId, .EnvMissionId = mission.Id, .Length = mission.Length};
}

// Real-time matches load their battle without a start request, so no response will supply the
// mission and the environment. Both must be complete when this returns.
static void CompleteRealTimeMatch(PreBattleModel& battle, const VersusScreenModel& versus, const Db::Data& data) {
  auto findMission = [&](std::string_view id) -> const Db::Mission& {
    if (const Db::Mission* mission = data.Missions.Find(id)) return *mission;
    // Fails early, because otherwise the battle would be loaded without a mission.
    throw Error("The game database has no mission \"" + std::string(id) + "\", which a real-time match needs");
  };
  std::string_view missionId = versus.MissionTemplate;
  if (missionId.empty()) missionId = Db::Globals::FirstMissionId;
  // Points into the game database, which therefore has to outlive the battle.
  battle.MissionTemplate = &findMission(missionId);
  // The server sends the mission together with the environment. If it sent neither, both come from the first mission.
  if (!battle.Environment) battle.Environment = GetEnvSetup(findMission(Db::Globals::FirstMissionId));
}

static BattleModes GetMode(const VersusScreenModel& versus) {
  // Must be tested first, because real-time matches also set IsPvp and would otherwise count as
  // Pvp.
  if (versus.SyncPvp) return BattleModes::Sync;
  return versus.IsPvp ? BattleModes::Pvp : BattleModes::Pve;
}

std::shared_ptr<PreBattleModel> CreateFromVersusScreenModel(const VersusScreenModel& versus, const Db::Data& data) {
  auto battle = std::make_shared<PreBattleModel>();
  battle->Mode = GetMode(versus);
  battle->MissionId = versus.MissionId;
  battle->EventId = versus.EventId;
  battle->Environment = versus.EnvSetup;
  // An event battle gets its arena even against a mission's enemy. Only campaign battles leave it
  // unset.
  if (versus.IsPvp || !versus.EventId.empty()) battle->Arena = versus.Arena;
  if (versus.IsPvp) {
    battle->Opponent = versus.Opponent;
    battle->AsEnemyPlayer = versus.AsEnemyPlayer;
  }
  bool hasSeed = versus.IsPvp && versus.Seed != -1;  // In a real-time match, both players have the same seed.
  battle->SetSeed(hasSeed ? versus.Seed : RandomSeed());
  // Runs after the environment has been copied, because it only fills in one that is missing.
  if (versus.SyncPvp) CompleteRealTimeMatch(*battle, versus, data);
  return battle;
}

std::shared_ptr<PreBattleModel> CreateForPve(std::string missionId) {
  auto battle = std::make_shared<PreBattleModel>();
  battle->MissionId = std::move(missionId);
  battle->SetSeed(RandomSeed());
  return battle;
}

// Nothing is requested from the server: the given mission provides both template and environment.
// Only its address is kept, so the mission must outlive the battle.
std::shared_ptr<PreBattleModel> CreateForVYXoMat(const Db::Mission& mission, Usr::Data::UserInfo opponent) {
  auto battle = std::make_shared<PreBattleModel>();
  battle->Mode = BattleModes::Hotseat;
  battle->Arena = Db::Globals::FIRST_ARENA;
  battle->Opponent = std::move(opponent);
  battle->MissionTemplate = &mission;
  battle->Environment = GetEnvSetup(mission);
  battle->SetSeed(RandomSeed());
  return battle;
}

}  // namespace Vis::PreBattleModels
}  // namespace App
