// Tests how units fight, in whole battles.
#include <gtest/gtest.h>

#include "battle/scenario/trace.h"
#include "battle/sim/hits.h"
#include "data/battle_rules.h"
#include "play.h"

namespace {

// Returns the lines of the trace that contain one of these words.
Lines Trace(const std::string& changes, const Lines& words) {
  ScenarioBattle battle(MakeScenario(changes));
  Lines lines;
  // The trace is attached before the battle starts, so that it also receives the first events.
  TraceBattle(*battle.Logic, [&](const std::string& line) {
    for (const std::string& word : words) {
      if (line.find(word) == std::string::npos) continue;
      lines.push_back(line.substr(line.find_first_not_of(' ')));
      // Leaves the callback after the first match. Otherwise, a line that contains two of the
      // words would be added twice.
      return;
    }
  });
  battle.Start();
  battle.Play();
  return lines;
}

}  // namespace

TEST(Fights, EqualUnitsKillEachOtherInSameStep) {
  Lines log = Play(R"({"commands": [{"card": "T"}, {"side": "Right", "card": "T"}, {"time": 13794, "card": "T"},
                                    {"time": 13827, "side": "Right", "card": "T"}], "until": 14000})");
  // Drops the spawns of the two summoners, which are the same in each battle here.
  log.erase(log.begin(), log.begin() + 2);
  // Neither side may gain from being processed first, so both units still count as killers in step
  // 326, although both die in it. The IDs 5 and 6 are free again afterwards and are given to the
  // next two units, this time with 6 for the left side. The battle stops at the first step after
  // 14000, which is 425 * 33 = 14025.
  const Lines expected = {"33/0 UnitSpawn 5 left -11.9 T",
                          "33/0 CardUsed 1 left 0 T",
                          "33/0 UnitSpawn 6 right 11.9 T",
                          "33/0 CardUsed 3 right 0 T",
                          "10791/326 UnitDeath 6 right 0.48400217 T",
                          "10791/326 UnitKilledUnit 5 left -0.48400217 T",
                          "10791/326 UnitDeath 5 left -0.48400217 T",
                          "10791/326 UnitKilledUnit 6 right 0.48400217 T",
                          "13827/418 UnitSpawn 6 left -11.9 T",
                          "13827/418 CardUsed 1 left 0 T",
                          "13860/419 UnitSpawn 5 right 11.9 T",
                          "13860/419 CardUsed 3 right 0 T",
                          "undecided at 14025"};
  EXPECT_EQ(log, expected);
}

TEST(Fights, TimeLimitEndsBattleInPhases) {
  const std::string phases = R"("TimePhases": {"Enabled": true, "MatchDuration": 90.5, "BoostStart": 30,
                                               "BoostDuration": 20, "BoostCoef": 2})";
  // Wraps settings in the JSON that changes the default CustomSettings, so each case only has to
  // name its own rules.
  auto rules = [](const std::string& rules) {
    return R"({"changes": {"CustomSettings": {"default": {)" + rules + "}}}}";
  };
  // Each phase begins with the first step at or after its limit. The boost lasts from 30 to 30 +
  // 20 = 50 seconds, so its steps are 30030 and 50028. The end at 90.5 seconds becomes 90519,
  // because the step before it is only at 90486.
  const Lines expected = {"33 TimePhase Normal", "30030 TimePhase Boosted", "50028 TimePhase Final", "90519 Loss ",
                          "90519 TimePhase Over"};
  EXPECT_EQ(Trace(rules(phases), {"TimePhase", "Loss"}), expected);
  EXPECT_EQ(Play(rules(phases)).back(), "loss at 90519");
  // Nobody has been hurt when the time runs out. This counts as a loss for the player, but as a
  // draw with BattleEggs.
  EXPECT_EQ(Play(rules(phases + R"(, "BattleEggs": {"Enabled": true})")).back(), "draw at 90519");

  // Energy recharges twice as fast for both sides.
  ScenarioBattle battle(MakeScenario(rules(phases)));
  battle.Start();
  BattleLogic& logic = *battle.Logic;
  auto stepTo = [&](int time) {
    while (logic.PlayTime < time) logic.Update(BattleLogic::FRAME_LIMIT_MS);
  };
  // Measures two seconds in the normal phase and two in the boosted one, starting from zero energy
  // so that the maximum of 10 can't cut off the gain.
  for (auto [second, gain] : {std::pair(10, 2), {35, 4}}) {
    stepTo(second * 1000);
    for (int summoner : {logic.PlayerId, logic.EnemyId}) logic.TutorialAccess.SetEnergy(summoner, 0);
    // Steps don't end on full seconds, which is why the check below needs a tolerance. The first
    // window runs from 10032 to 12012 and yields 1.98 instead of 2, the second from 35013 to 37026
    // and yields 4.026 instead of 4.
    stepTo(second * 1000 + 2000);
    for (int summoner : {logic.PlayerId, logic.EnemyId})
      EXPECT_NEAR(logic.GetBattleModel(summoner)->Energy().CurrentCharge, gain, 0.1) << summoner << " at " << second;
  }
}

TEST(Fights, CrownsShowWhoFellFirst) {
  ScenarioBattle battle(MakeScenario(R"({"changes": {"CustomSettings": {"default": {
      "TimePhases": {"Enabled": true, "MatchDuration": 90, "Crowns": [0.667, 0.334, 0]},
      "BattleEggs": {"Enabled": true}}}}})"));
  battle.Start();
  battle.PlayFrame();
  BattleLogic& logic = *battle.Logic;
  // The order matters: the enemy has to fall first. Both fall between two steps, and the damage is
  // far more than their health.
  for (int fallen : {logic.EnemyId, logic.PlayerId}) {
    logic.Lookup.DamageApplicator->ReduceHealth({}, -1, fallen, 1000000, false, false);
  }
  EXPECT_EQ(logic.Lookup.Character[logic.PlayerId]->Crowns, 3);
  // The player falls too, but only after the enemy, so the enemy gets no crowns for it and the
  // player still wins.
  EXPECT_EQ(logic.Lookup.Character[logic.EnemyId]->Crowns, 0);
  EXPECT_EQ(battle.Outcome().substr(0, 7), "victory");
}

TEST(Fights, QuittingCountsAsOneLoss) {
  ScenarioBattle battle(MakeScenario("{}"));
  battle.Start();
  battle.PlayFrame();
  int losses = 0;
  battle.Logic->Events.OnLoss.Add([&](MissionRecord&) { losses++; });
  // The second call comes after the battle has already been lost. It must neither report another
  // loss nor add to the log.
  for (int i = 0; i < 2; i++) battle.Logic->QuitEventBattle();
  EXPECT_EQ(losses, 1);
  EXPECT_EQ(battle.Outcome().substr(0, 4), "loss");
  // Two spawns of summoners, and a single line from quitting.
  EXPECT_EQ(Log(*battle.Logic).size(), 3U);
}

TEST(Fights, ProjectilesHitAfterTheirFlightTime) {
  // The flight time is the range divided by the speed: 3 / 5 = 0.6 seconds. From 11550, 18 steps
  // cover only 594 ms, so the hit comes after 19 steps, at 11550 + 627 = 12177.
  const std::string archer = R"({"commands": [{"card": "T"}], "until": 13500, "changes": {"Minions": {"T": {
      "Type": "Ranger", "IsRanged": true, "ProjectileSpeed": 5, "Range": 3}}}})";
  // The projectile flies for 600 ms, rounded up to whole steps.
  const Lines expected = {"11253 UnitAttacking unit T(5) character SummonerMale(2)",
                          "11550 ProjectileCreated projectile T(6)",
                          "12177 Hit projectile T(6) character SummonerMale(2)",
                          "12177 UnitDamaged character SummonerMale(2) 25", "12177 EntityDestroyed projectile T(6)"};
  Lines trace = Trace(archer, {"Attacking", "Projectile", "Hit", "Damaged", "Destroyed"});
  // Keeps only the first shot, because the unit may attack again before 13500. The minimum
  // prevents resize from filling a short trace with empty lines, which would hide how much is
  // missing.
  trace.resize(std::min(trace.size(), expected.size()));
  EXPECT_EQ(trace, expected);
}

TEST(Fights, SummonersFightBackAndKnockAttackersBack) {
  // With a range of 4, the summoner starts to attack at 10758, long before T reaches it and
  // strikes at 12276. T's first hit lowers the summoner's health from 100 to 75 and gets T pushed
  // back, so its next attack only starts 1551 ms after the first, instead of the usual 1320. The
  // second hit leaves exactly 50, which isn't below half.
  Lines trace = Trace(R"({"commands": [{"card": "T"}], "until": 15000, "changes": {"CustomSettings": {"default": {
      "SummonerAttacks": {"Enabled": true, "Range": 4, "AttackSpeed": 1, "AttackTiming": 0.2, "AttackTimingEnd": 0.1,
                          "ProjectileSpeed": 5},
      "SummonerDefense": {"KnockbackEnabled": true, "KnockbackStep": 0.5, "KnockbackRange": 3, "KnockbackDistance": 2}}}}})",
                      {"Attacking", "Damaged"});
  // The summoner pushes attackers back when its health falls below 100 %, and again below 50 % (not reached here).
  const Lines expected = {"10758 UnitAttacking unit Shaman1(2) unit T(5)",
                          "11682 UnitDamaged unit T(5) 25",
                          "11979 UnitAttacking unit Shaman1(2) unit T(5)",
                          "12276 UnitAttacking unit T(5) unit Shaman1(2)",
                          "12408 UnitDamaged unit T(5) 25",
                          "12573 UnitDamaged unit Shaman1(2) 25",
                          "13200 UnitAttacking unit Shaman1(2) unit T(5)",
                          "13761 UnitDamaged unit T(5) 25",
                          "13827 UnitAttacking unit T(5) unit Shaman1(2)",
                          "14124 UnitDamaged unit Shaman1(2) 25",
                          "14421 UnitAttacking unit Shaman1(2) unit T(5)",
                          "14817 UnitDamaged unit T(5) 25"};
  EXPECT_EQ(trace, expected);
}

TEST(Fights, FirstSummonerLosesDoubleKnockout) {
  // The summoners stand 24 apart, at -12 and 12, so a range of 30 lets them shoot at each other
  // without moving. Both have the same values, and their deadly shots land in the same step.
  const std::string duel = R"({"changes": {"CustomSettings": {"default": {"SummonerAttacks": {
      "Enabled": true, "Range": 30, "AttackSpeed": 1, "AttackTiming": 0.2, "ProjectileSpeed": 50}}}}})";
  EXPECT_EQ(Trace(duel, {"Victory", "Loss", "KilledUnit"}),
            Lines({"4389 Loss ", "4389 UnitKilledUnit   5", "4389 UnitKilledUnit   6"}));
  // Play puts the outcome last, so the second to last line is the last recorded event. It has to
  // be the death of the left summoner, which decides the battle.
  EXPECT_EQ(Play(duel).end()[-2], "4389/132 PlayerDeath 0 left -12");
}

// The enemy's team consists of three cards, in slots 0 to 2.
TEST(Fights, ScriptedEnemySpawnsOnSchedule) {
  // Runs a mission whose AI has the given states, and returns the times of its spawns. A change of
  // state is inserted as the word "state" followed by its own time, so "state 3036" is not a
  // spawn.
  auto spawns = [](const std::string& states) {
    const std::string unit = R"({"UnitId": "T", "Level": 1, "DamageModifier": 1, "HealthModifier": 1})";
    Lines trace = Trace(R"({"mode": "Pve", "mission": "m", "until": 9300, "changes": {
        "Missions": {"m": {"Id": "m", "League": 1, "Order": 1, "EnrageTimer": 180}},
        "Ai": {"Missions": {"m": {"PatternId": "p"}}, "Definitions": {"p": {
          "EnemyTeam": {"Name": "E", "Health": 100, "Level": 1, "Units": [)" +
                            unit + "," + unit + "," + unit + R"(]},
          "States": {)" + states +
                            "}}}}}}",
                        {"UnitCreated", "AIStateMachineChanged"});
    std::string times;
    for (const std::string& line : trace) {
      times += (line.find("Changed") == std::string::npos ? "" : "state ") + line.substr(0, line.find(' ')) + " ";
    }
    return times;
  };
  // Pressure sets how many cards come in total, and Ratios how they are divided among the slots.
  // Here, 5 cards come every 3 seconds: slots 0 and 1 spawn every 3 seconds, and slot 2 every
  // second. Half the pressure with ratios 1, 1 and 0 gives slots 0 and 1 an interval of 2.4
  // seconds each, and slot 2 nothing, not even an immediate spawn.
  const std::string rhythm = R"("Pressure": 2, "Ratios": [1, 1, 3])";
  // Each interval is rounded up to whole steps and counts from the previous spawn, so the rounding
  // adds up: 1000 ms become 1023, then 2046 and 3069. The pairs at 3003, 6006 and 9009 come from
  // slots 0 and 1.
  EXPECT_EQ(spawns(R"("0": {"Id": 0, )" + rhythm + "}"),
            "1023 2046 3003 3003 3069 4092 5115 6006 6006 6138 7161 8184 9009 9009 9207 ");
  // A state begins with its immediate spawns, and then uses its own intervals.
  EXPECT_EQ(spawns(R"("0": {"Id": 0, )" + rhythm + R"(, "Transitions": [{"Event": 5, "Param": 3, "NextState": 1}]},
                      "1": {"Id": 1, "Pressure": 1, "Ratios": [1, 1, 0], "ImmediateSpawns": [true, false, true]})"),
            "1023 2046 3003 3003 state 3036 3069 5445 5478 7854 7887 ");
}

// Attackers are pushed back when a summoner's health falls below a multiple of the knockback step, which is about a
// third of the full health. Three steps must exceed the full health. Otherwise, the first hit would push them back.
TEST(Fights, FirstHitOnSummonerDoesNotPushAttackersBack) {
  Scenario scenario = Scenario::Load(SOURCE_DIR "/tests/battle/scenario/missions.json");
  auto world = scenario.MakeWorld();
  auto check = [&](const std::string& summoner, int health) {
    // The settings are selected anew for each check, because the mission may have changed since
    // the last one.
    const App::Db::SummonerDefense& defense = *scenario.SelectSettings(*world).SummonerDefense;
    if (!defense.KnockbackEnabled) return;
    // The step is cut to a whole number before it is multiplied, so a third isn't enough: with 100
    // health, 0.334 gives 3 * 33 = 99 and fails, while 0.34 gives 3 * 34 = 102 and passes.
    EXPECT_GT(3 * int(defense.KnockbackStep * float(health)), health) << summoner;
  };
  scenario.Left.Health = 0;
  // Levels start at 1, so the last one equals the size of the list.
  for (int level = 1; level <= int(world->UserLevels.size()); level++) {
    scenario.Mission = "l01_t01_pve01";
    scenario.Left.Level = level;
    check("level " + std::to_string(level), scenario.Configure(*world).Player.Stats->Health);
  }
  for (const auto& [id, mission] : world->AiDb.Missions) {
    scenario.Mission = id;
    check(id, scenario.Configure(*world).Enemy.Stats->Health);
  }
}

// AIs decide four times per second. The time of the first card shows which strategy they use.
TEST(Fights, AiTimingDependsOnItsStrategy) {
  const std::string opening =
      R"("Keywords": {"x": []}, "KeywordSequences": [{"Keywords": ["Fighter"], "Opening": true}])";
  // The expected times are the first steps at or after 250, 1000 and 1500 ms, which are all
  // multiples of the quarter of a second between decisions.
  const std::pair<std::string, const char*> strategies[] = {
      {R"("Globals": {"UseGen2AI": "0"})", "264"},  // Plays the best card after a short delay.
      {"", "1023"},                                 // Looks for an opening combination first.
      {opening, "1518"},                            // Finds an opening combination.
  };
  for (const auto& [changes, time] : strategies) {
    Lines trace = Trace(R"({"mode": "Pvp", "until": 2000, "changes": {)" + changes + "}}", {"UnitCreated"});
    // Stops the test if there is no spawn, because the next line reads the first one.
    ASSERT_EQ(trace.size(), 1) << changes;
    EXPECT_EQ(trace[0].substr(0, trace[0].find(' ')), time) << changes;
  }
}
