#pragma once

#include <string>
#include <vector>

#include "base/fields.h"

// The battle record that the game sends to the server.
namespace App::Battle {

// The version of the simulation. Increment it with every change that could alter the result of a battle: the server
// replays battles, and rejects those from games with a different version.
constexpr int SimulationVersion = 5;

enum class BattleModes {
  Pve,        // A mission against a scripted enemy.
  Pvp,        // The AI plays another player's team.
  Hotseat,    // Two players on one device.
  Sync,       // Two players in a real-time match.
  Validation  // No AI or players: all commands come from outside, for example from a test.
};
ENUM_NAMES(BattleModes, Pve, Pvp, Hotseat, Sync, Validation)

// The side that something in a battle belongs to. Player is the left side, whose units walk towards higher positions,
// and Enemy is the right side.
enum class CombatSide { Player, Enemy, Neutral };
ENUM_NAMES(CombatSide, Player, Enemy, Neutral)

enum class MissionRecordEventTypes {
  UnitSpawn,
  UnitDeath,
  PlayerDeath,
  Trigger,
  Ability,
  WaveReached,
  TimeOut,
  HealthDamage,
  PlayerSpawn,
  CardUsed,
  PlayerQuits,
  UnitSkillUsed,
  UnitKilledUnit,
  Movement,
  Attack,
  GainedStatus,
  LostStatus
};
ENUM_NAMES(MissionRecordEventTypes, UnitSpawn, UnitDeath, PlayerDeath, Trigger, Ability, WaveReached, TimeOut,
           HealthDamage, PlayerSpawn, CardUsed, PlayerQuits, UnitSkillUsed, UnitKilledUnit, Movement, Attack,
           GainedStatus, LostStatus)

struct MissionRecordEvent {
  int Time = 0;  // Milliseconds since the start of the battle.
  int Entity = 0;
  MissionRecordEventTypes EventType = MissionRecordEventTypes::UnitSpawn;
  float Pos = 0;
  CombatSide Side = CombatSide::Player;
  std::string Value;  // Details that depend on the event type.
  std::string Value2;
  int Frame = 0;
  FIELDS(Time, Entity, EventType, Pos, Side, Value, Value2, Frame)
};

struct MissionRecordData {
  std::vector<MissionRecordEvent> Events;
  int Version = 1;
  FIELDS(Events, Version)
};

struct BattleSummary {
  MissionRecordData Record;
  BattleModes Mode = BattleModes::Pve;
  bool FlippedSides = false;  // True if the local player is on the right side.
  std::string BattleId;       // For example the id of a mission or live event, or the opponent's key.
  FIELDS(Record, Mode, FlippedSides, BattleId)
};

}  // namespace App::Battle
