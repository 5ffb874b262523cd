/*
 * Converts the model of the versus screen for each kind of fight into a battle and checks its
 * mode, arena, opponent and seed. A real-time match is then examined more closely, because its
 * seed and the player's side come from the match and not from the device. All fights go through
 * CreateFromVersusScreenModel, with a database that holds a single mission.
 */
#include "battle/screens/versus_model.h"

#include <gtest/gtest.h>

using namespace App;
using Battle::BattleModes;
using Ui::VersusScreenModel;
using namespace App::Vis::PreBattleModels;

TEST(VersusModel, CreatesBattleForEachMode) {
  Db::Data data;
  data.Missions.Set("l01_t01_pve01", {.Id = "l01_t01_pve01", .Length = 12, .EnvironmentId = "meadow"});
  Net::Api::GetPvpCandidateResponse reply;
  reply.Candidate = Usr::Data::UserInfo{.Id = "bo"};
  Net::PvpServer::Data::SyncPvpBattle match;
  match.Seed = 7;
  match.Player1 = Usr::Data::UserInfo{.Id = "ann"};
  match.Player2 = reply.Candidate;

  // An empty opponent stands for a battle without one. In a real-time match, the flag tells
  // whether the player is the second one: with false the opponent is Player2, with true it is
  // Player1.
  struct {
    VersusScreenModel versus;
    BattleModes mode;
    const char *arena, *opponent;
  } cases[] = {{VersusScreenModel::CreateForPvEMission("m"), BattleModes::Pve, "", ""},
               {VersusScreenModel::CreateForPVPMission("m", reply), BattleModes::Pvp, "Map", "bo"},
               {VersusScreenModel::CreateForArenaMission(reply), BattleModes::Pvp, "arena", "bo"},
               {VersusScreenModel::CreateForEventMission("e", reply), BattleModes::Pvp, "Event", "bo"},
               {VersusScreenModel::CreateForEventMission("e", "m"), BattleModes::Pve, "Event", ""},
               {VersusScreenModel::CreateForSyncPvP(match, false), BattleModes::Sync, "arena", "bo"},
               {VersusScreenModel::CreateForSyncPvP(match, true), BattleModes::Sync, "arena", "ann"}};
  for (const auto& [versus, mode, arena, opponent] : cases) {
    auto battle = CreateFromVersusScreenModel(versus, data);
    EXPECT_EQ(battle->Mode, mode);
    EXPECT_EQ(battle->Arena, arena);
    EXPECT_EQ(battle->Opponent ? battle->Opponent->Id : "", opponent);
    // The range holds for all modes, including real-time matches, whose seed of 7 lies within it.
    EXPECT_TRUE(battle->Seed() >= 0 && battle->Seed() <= 1000000);
  }
  auto battle = CreateFromVersusScreenModel(VersusScreenModel::CreateForSyncPvP(match, true), data);
  EXPECT_EQ(battle->Seed(), 7);
  EXPECT_TRUE(battle->AsEnemyPlayer);
  // The match names no mission, so the environment and the template come from the one in the
  // database.
  EXPECT_EQ(battle->Environment->EnvironmentId, "meadow");
  EXPECT_EQ(battle->MissionTemplate->Id, "l01_t01_pve01");
}
