// Tests whole battles, from the first step to the last.
#include <gtest/gtest.h>

#include "play.h"

// Plays one scenario with three frame patterns and compares the logs. Frame times must not leak
// into the simulation: a frame of 0 ms may do nothing, and one of 700 ms has to run many steps.
TEST(Battle, ResultDoesntDependOnFrameTimes) {
  Scenario scenario = Scenario::Load(SOURCE_DIR "/tests/battle/scenario/war.json");
  std::vector<Lines> logs;
  for (std::vector<int> frames : {std::vector{16, 17, 0, 100}, {33}, {700}}) {
    scenario.Frames = frames;
    ScenarioBattle battle(scenario);
    battle.Start();
    battle.Play();
    logs.push_back(Log(*battle.Logic));
    // The outcome becomes the last line, so the comparisons below also cover who won and when.
    logs.back().push_back(battle.Outcome());
  }
  // Without this, three nearly empty logs would also pass as equal.
  EXPECT_GT(logs[0].size(), 100U);
  EXPECT_EQ(logs[0], logs[1]);
  EXPECT_EQ(logs[0], logs[2]);
}

// Playing the cards of a recorded battle again results in the same record.
TEST(Battle, RecordReplaysIdentically) {
  Scenario scenario = Scenario::Load(SOURCE_DIR "/tests/battle/scenario/war.json");
  scenario.Mode = BattleModes::Validation;
  scenario.Autoplay = false;
  // Captures the scenario by reference, so the second call sees the commands that replaced the
  // first ones. The record is returned by value, because the battle is destroyed at the end of the
  // lambda.
  auto play = [&scenario] {
    ScenarioBattle battle(scenario);
    battle.Start();
    battle.Play();
    return battle.Logic->Recording.Record;
  };
  for (auto side : {ScenarioSides::Left, ScenarioSides::Right}) {
    for (const auto& card : (side == ScenarioSides::Left ? scenario.Left : scenario.Right).Cards) {
      // Most of these commands come too early and have no effect.
      scenario.Commands.push_back({.Side = side, .Card = card.Id, .Interval = 700, .Times = 200});
    }
  }
  MissionRecordData record = play();
  scenario.Commands.clear();
  for (const MissionRecordEvent& event : record.Events) {
    using enum MissionRecordEventTypes;  // Cards whose units have a skill are recorded as UnitSkillUsed.
    if (event.EventType != CardUsed && event.EventType != UnitSkillUsed) continue;
    // A card is recorded one step after its use: a command at 0 appears at 33. Subtracting a step
    // makes the replayed card land on the recorded time.
    scenario.Commands.push_back({.Time = event.Time - BattleLogic::FRAME_LIMIT_MS,
                                 .Side = event.Side == CombatSide::Player ? ScenarioSides::Left : ScenarioSides::Right,
                                 .Card = event.Value});
  }
  EXPECT_GT(scenario.Commands.size(), 50U);
  EXPECT_EQ(WriteRecord(play()).Write(), WriteRecord(record).Write());
}

TEST(Battle, SingleUnitWinsAtAnyFrameRate) {
  // The summoner has 100 health and each hit takes 25, so the fourth hit ends the battle, three
  // intervals of 1320 ms after the first: 12573 + 3960 = 16533.
  const Lines expected = {"0/0 PlayerSpawn 0 left -12 100",       "0/0 PlayerSpawn 2 right 12 100",
                          "33/0 UnitSpawn 5 left -11.9 T",        "33/0 CardUsed 1 left 0 T",
                          "12573/380 HealthDamage 2 right 12 25", "13893/420 HealthDamage 2 right 12 25",
                          "15213/460 HealthDamage 2 right 12 25", "16533/500 HealthDamage 2 right 12 25",
                          "16533/500 PlayerDeath 2 right 12",     "victory at 16533"};
  for (const char* frames : {"[33]", "[0, 5, 17, 700]", "[1]", "[60000]"}) {
    EXPECT_EQ(Play(std::string(R"({"commands": [{"card": "T"}], "frames": )") + frames + "}"), expected) << frames;
  }
}
