// Whole battles, from the first step to the last.
#include <gtest/gtest.h>

#include <map>

#include "battle/scenario/scenario.h"

using namespace App::Battle;

namespace {

// Two summoners 24 apart with a card T each, and what `changes` make of it.
Scenario MakeScenario(const std::string& changes) {
  Json scenario = Json::Parse(R"({"seed": 12345, "length": 24, "left": {"cards": [{"id": "T"}]},
                                  "right": {"cards": [{"id": "T"}]}})");
  scenario.Merge(Json::Parse(changes));
  Scenario made = ReadRecord<Scenario>(scenario, {.RefuseUnknown = true});
  made.World = Scenario::Load(SOURCE_DIR "/tests/battle/scenario/alone.json").World;
  return made;
}

// "Type entity side position value", with the time and the frame before it.
std::vector<std::string> Log(const BattleLogic& battle) {
  std::vector<std::string> lines;
  for (const MissionRecordEvent& event : battle.Recording.Record.Events) {
    std::string line = std::to_string(event.Time) + "/" + std::to_string(event.Frame) + " " +
                       std::string(NameOf(event.EventType)) + " " + std::to_string(event.Entity);
    line += event.Side == CombatSide::Player ? " left " : " right ";
    line += Json(event.Pos).Write();
    if (!event.Value.empty()) line += " " + event.Value;
    lines.push_back(line);
  }
  return lines;
}

std::vector<std::string> Play(const std::string& changes) {
  ScenarioBattle battle(MakeScenario(changes));
  battle.Start();
  battle.Play();
  std::vector<std::string> log = Log(*battle.Logic);
  log.push_back(battle.Outcome());
  return log;
}

using Lines = std::vector<std::string>;

}  // namespace

TEST(Battle, OneUnitWinsAloneWhateverTheFrames) {
  const Lines expected = {"0/0 PlayerSpawn 0 left -12 100",    "0/0 PlayerSpawn 2 right 12 100",
                          "33/0 UnitSpawn 5 left -11.9 T",     "33/0 CardUsed 1 left 0 T",
                          "12573/380 HealthDamage 2 right 12 25", "13893/420 HealthDamage 2 right 12 25",
                          "15213/460 HealthDamage 2 right 12 25", "16533/500 HealthDamage 2 right 12 25",
                          "16533/500 PlayerDeath 2 right 12",  "victory at 16533"};
  for (const char* frames : {"[33]", "[0, 5, 17, 700]", "[1]", "[60000]"}) {
    EXPECT_EQ(Play(std::string(R"({"commands": [{"card": "T"}], "frames": )") + frames + "}"), expected) << frames;
  }
}
