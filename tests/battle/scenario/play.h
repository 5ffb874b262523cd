#pragma once

#include "battle/scenario/scenario.h"

// Runs whole battles in a few lines: a test only specifies what is special about its battle, and compares the log.
using namespace App::Battle;
using Lines = std::vector<std::string>;

// Returns a scenario in which two summoners with a card T each stand 24 lane units apart. `changes` is merged into it.
inline Scenario MakeScenario(const std::string& changes) {
  Json scenario = Json::Parse(R"({"seed": 12345, "length": 24, "left": {"cards": [{"id": "T"}]},
                                  "right": {"cards": [{"id": "T"}]}})");
  scenario.Merge(Json::Parse(changes));
  Scenario made = ReadRecord<Scenario>(scenario, {.ShouldRejectUnknown = true});
  made.World = Scenario::Load(SOURCE_DIR "/tests/battle/scenario/alone.json").World;
  return made;
}

// Returns a line for each event, in the form "time/frame type entity side position value".
inline Lines Log(const BattleLogic& battle) {
  Lines lines;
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

inline Lines Play(const std::string& changes) {
  ScenarioBattle battle(MakeScenario(changes));
  battle.Start();
  battle.Play();
  Lines log = Log(*battle.Logic);
  log.push_back(battle.Outcome());
  return log;
}
