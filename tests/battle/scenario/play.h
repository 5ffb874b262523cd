#pragma once

#include "battle/scenario/scenario.h"

// Whole battles in a few lines: what is different in them, and their log.
using namespace App::Battle;
using Lines = std::vector<std::string>;

// Two summoners 24 apart with a card T each, and what `changes` make of it.
inline Scenario MakeScenario(const std::string& changes) {
  Json scenario = Json::Parse(R"({"seed": 12345, "length": 24, "left": {"cards": [{"id": "T"}]},
                                  "right": {"cards": [{"id": "T"}]}})");
  scenario.Merge(Json::Parse(changes));
  Scenario made = ReadRecord<Scenario>(scenario, {.ShouldRejectUnknown = true});
  made.World = Scenario::Load(SOURCE_DIR "/tests/battle/scenario/alone.json").World;
  return made;
}

// "Type entity side position value", with the time and the frame before it.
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
