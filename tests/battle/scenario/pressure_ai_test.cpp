/*
 * Drives a PressureAI by hand in a started battle and notes the level of each unit that appears,
 * then checks the AI's formulas on plain numbers without a battle. The first test never plays the
 * battle: it calls the AI's own Update, and a listener turns the created units into a string. The
 * listener has to be added before the first of these updates, or units would be missing from the
 * string.
 */
#include "battle/sim/ai/pressure_ai.h"

#include <gtest/gtest.h>

#include "battle/sim/ai/pressure_ai_formulas.h"
#include "data/scripted_ai.h"
#include "play.h"

using namespace App::Battle::AISM;

TEST(PressureAI, PlaysCardAtNewLevel) {
  ScenarioBattle battle(MakeScenario(R"({"changes": {
      "Globals": {"MinionMaxLevelCommon": "3"},
      "UnitStatsProgression": {"CommonDamage": [25, 26, 27], "CommonHP": [100, 110, 120], "CommonEvo": [1, 2, 3]},
      "Minions": {"Wolf": {"Id": "Wolf", "Type": "Fighter", "Rarity": "Common", "Faction": "Horde", "Size": "Small"}},
      "MinionPerks": {"T": [{"Perk": "Pack", "Star": 2}]}, "Perks": {"Pack": {"Id": "Pack"}},
      "PerkConstructs": {
        "Pack": {"Event": "OnMinionCreating", "Type": "SpawnUnit", "UnitId": "Wolf", "PositionOffset": 1}}}})"));
  battle.Start();
  BattleLogic& logic = *battle.Logic;
  std::string units;
  // Takes the level from the unit's stats in the lookup, so the string shows what level the perk's
  // Wolf got as well as T's.
  logic.Events.OnUnitCreated.Add([&](IVisualUnit* unit, IVisualUnit*) {
    const UnitStats& stats = *logic.Lookup.Stats[unit->Id];
    units += stats.Id + std::to_string(stats.Level) + " ";
  });
  PressureAI enemy(logic.Lookup, logic.EnemyId, logic.Config.Enemy.Team);
  enemy.SetDirectSpawns(0, {.FixedSpawnRate = {1}});
  // The level goes 1, 2, 3, 1: a change of 5 stops at 3, and one of -9 stops at 1. Each update
  // spawns T once, so there is one T for each change.
  for (int levelChange : {0, 1, 5, -9}) {  // Only levels 1 to 3 exist.
    enemy.UpdateUnitLevel(0, levelChange);
    enemy.Update(1001);
  }
  EXPECT_EQ(units, "T1 Wolf2 T2 Wolf3 T3 T1 ");  // The card unlocks its perk at level 2.
}

TEST(PressureAI, FormulasRatePowerOfCards) {
  UnitStats stats;
  stats.Attack = 30;
  stats.AttackTiming = 500;
  stats.AttackCooldown = 1000;
  stats.Health = 119;
  stats.Range = 4;
  stats.SplashRange = 1;
  stats.SummonCooldown = 5000;
  struct {
    bool isRanged, hasSplash;
    // Range and splash reinforce each other: from 25, range alone gives 4 times the power and
    // splash alone twice, but both together give 16 times, not 8. The expected value is then
    // divided by the summon cooldown, for example 25 / 5000 = 0.005.
    float power;
  } cases[] = {{false, false, 25}, {true, false, 100}, {false, true, 50}, {true, true, 400}};
  for (const auto& [isRanged, hasSplash, power] : cases) {
    stats.Ranged = isRanged;
    stats.Splash = hasSplash;
    EXPECT_FLOAT_EQ(PressureAIFormulas::CalculatePowerLevel(stats), power / 5000) << isRanged << hasSplash;
  }
  // Default stats must rate as exactly 0, not as the result of a division by an empty cooldown.
  EXPECT_EQ(PressureAIFormulas::CalculatePowerLevel({}), 0);
  EXPECT_FLOAT_EQ(PressureAIFormulas::CalculateFrequency(/*unitPowerLevel*/ 0.02F, /*unitCooldown*/ 5, /*unitRatio*/ 2,
                                                         /*pressure*/ 0.5F),
                  100);
}
