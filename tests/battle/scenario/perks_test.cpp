// Tests cards whose perks cast spells and summon units from the game database.
#include <gtest/gtest.h>

#include "battle/scenario/trace.h"
#include "play.h"

// Both perks belong to the same card. Pack acts once, while T is being created, and Storm repeats
// while T thinks. The log therefore has to show the summoned unit at the start and the casts much
// later.
TEST(Perks, CastSpellsAndSummonUnits) {
  ScenarioBattle battle(MakeScenario(R"({
    "seed": 42, "commands": [{"time": 297, "card": "T"}], "until": 6000,
    "changes": {
      "Minions": {"T": {"AttackSpeed": 1.4, "MovementSpeed": 0.0001},
                  "Wolf": {"Id": "Wolf", "Type": "Fighter", "Rarity": "Common", "Faction": "Horde", "Size": "Small"},
                  "Lightning1": {"Id": "Lightning1", "Type": "Spell", "Rarity": "Common", "Faction": "Horde", "Size": "Normal"}},
      "TimingDb": {"AttackTimings": {"T": 0.4}},
      "Spells": {"Lightning1": {"Name": "Lightning", "Value": 1, "AoE": 1, "Time": 1, "Cooldown": 1}},
      "MinionPerks": {"T": [{"Perk": "Storm", "Star": 0}, {"Perk": "Pack", "Star": 0}]},
      "Perks": {"Storm": {"Id": "Storm"}, "Pack": {"Id": "Pack"}},
      "PerkConstructs": {
        "Pack": {"Event": "OnMinionCreating", "Type": "SpawnUnit", "UnitId": "Wolf", "PositionOffset": 1},
        "Storm": {"Composition": [
          {"Event": "OnMinionThinking", "Type": "TimedScheduling", "MinTime": 1, "MaxTime": 2},
          {"Event": "OnMinionThinking", "Type": "TimedSelfTrigger"},
          {"Event": "OnMinionThinking", "Type": "TimedCastSpell", "SpellType": "Lightning1"}]}}}})"));
  Lines log;
  // Only lines about effects and created units are kept, so other changes in the trace don't fail
  // this test.
  TraceBattle(*battle.Logic, [&](const std::string& line) {
    if (line.find("Effect") != line.npos || line.find("UnitCreated") != line.npos) log.push_back(line);
  });
  battle.Start();
  battle.Play();
  // Events fall on frames of 33 ms, so the command of 297 shows up at 330. The Wolf is logged
  // before T although its id is higher, because T's creating event summons it before T itself is
  // reported. The first cast progresses 31 frames after its start, at 2739 + 1023 = 3762. The
  // second would do so at 5313 + 1023 = 6336, after the end at 6000, so its start is the last
  // line.
  EXPECT_EQ(log, (Lines{"   330 UnitCreated unit Wolf(6) character SummonerMale(0)",
                        "   330 UnitCreated unit T(5) character SummonerMale(0)",
                        "  2739 EffectStarted character SummonerMale(0) character SummonerMale(2) Lightning1",
                        "  3762 EffectProgressed nobody character SummonerMale(2) Lightning1 0",
                        "  3762 EffectEnded nobody character SummonerMale(2) Lightning1",
                        "  5313 EffectStarted character SummonerMale(0) character SummonerMale(2) Lightning1"}));
}
