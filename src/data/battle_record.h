#pragma once

#include <string>
#include <vector>

#include "base/fields.h"

// What is told of a battle after it: the client writes it down, the server reads it.
namespace App::Battle {

enum class BattleModes {
  Pve,        // A mission against its scripted enemy.
  Pvp,        // Against an AI that plays another player's team.
  Hotseat,    // Two players on one device.
  Sync,       // Two players in a real-time match.
  Validation  // Nobody plays but who gives commands.
};
ENUM_NAMES(BattleModes, Pve, Pvp, Hotseat, Sync, Validation)

// The summoner on the left, who advances toward +, the one on the right, and what belongs to nobody.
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
  int Time = 0;  // Of the battle, in milliseconds.
  int Entity = 0;
  MissionRecordEventTypes EventType = MissionRecordEventTypes::UnitSpawn;
  float Pos = 0;
  CombatSide Side = CombatSide::Player;
  std::string Value;  // What happened in detail, if there is more to tell.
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
  bool FlippedSides = false;  // The device's user is the right summoner.
  std::string BattleId;       // The mission, the live event or the opponent.
  FIELDS(Record, Mode, FlippedSides, BattleId)
};

}  // namespace App::Battle
