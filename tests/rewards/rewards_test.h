/*
 * Builds the state that reward tests start from, on top of the world of `CardsTest`. The
 * constructor registers the player and reward parts in that world, then fills the player's profile
 * and the game database. A test can change this state before it acts and read with
 * `SentWithoutIds` what was sent.
 */
#pragma once

#include "../cards/cards_test.h"
#include "../ui_common/ui_common_test.h"
#include "data/chest_records.h"
#include "data/globals.h"
#include "inbox/register.h"
#include "player/register.h"
#include "rewards/register.h"
#include "ui_common/chest_data.h"
#include "ui_common/chest_params.h"
#include "ui_common/time_utils.h"

#include <regex>

// A player, and a game database with two types of chests.
struct RewardsTest : CardsTest {
  RewardsTest() {
    RegisterPlayer(world);
    RegisterRewards(world);
    profile.Level = 1;
    Lib::DbDictionary<std::string, std::string> globals;
    for (const char* name : {"MinionMaxLevelCommon", "MinionMaxLevelEpic", "SummonerMaxLevel"}) globals.Set(name, "5");
    database.SetGlobals(App::Db::Globals(globals));
    // The two entries have different amounts, 100 and 150, so a mix-up of levels shows in a test.
    database.UserLevels = {{.XPNeeded = 100}, {.XPNeeded = 150}};
    database.SlotChests.Set("silver_1", {.ChestId = "silver_1",
                                         .ChestType = "silver",
                                         .MinSC = 40,
                                         .MaxSC = 70,
                                         .SpeedUpCostHC = 24,
                                         .Hours = 3,
                                         .Stars = 2});
    // Both IDs get an entry with default content; a test that needs particular content sets it
    // itself.
    for (const char* id : {"silver_1", "golden_1"}) database.ChestContent.Set(id, {});
    database.SlotChests.Set(
        "golden_1", {.ChestId = "golden_1", .ChestType = "golden", .SpeedUpCostHC = 50, .Hours = 8, .Stars = 3});
  }
  // Returns the actions that the game has sent since the last call, without their IDs.
  std::string SentWithoutIds() { return std::regex_replace(Sent(), std::regex("\"id\":\\d+,"), ""); }
};
