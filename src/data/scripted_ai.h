#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/fields.h"
#include "data/mission_records.h"

// How the enemies of missions behave: each pattern is a set of states with their own way of spawning, and events of
// the battle lead from one to the next.
namespace App::Db::AI {

enum class ScriptedAIEvent {
  AIDamaged,
  EnemyDamaged,
  FirstEnemyUnitSpawned,
  AIUnitReached,
  EnemyUnitReached,
  TimeElapsed,
  TotalTimeElapsed,
  AIUnitKilled,
  EnemyUnitKilled,
  TotalDamageReceived,
  HunterScoreReached,
  GroupTimeElapsed
};
ENUM_NAMES(ScriptedAIEvent, AIDamaged, EnemyDamaged, FirstEnemyUnitSpawned, AIUnitReached, EnemyUnitReached,
           TimeElapsed, TotalTimeElapsed, AIUnitKilled, EnemyUnitKilled, TotalDamageReceived, HunterScoreReached,
           GroupTimeElapsed)

enum class ConditionTypes { LessThan, LessOrEqual, Equal, EqualOrGreater, Greater };
ENUM_NAMES(ConditionTypes, LessThan, LessOrEqual, Equal, EqualOrGreater, Greater)

struct ScriptedAITransition {
  ScriptedAIEvent Event = {};
  float Param = 0;  // What the event must reach: seconds, a share of the way or of health, a count or an amount.
  ConditionTypes ConditionType = {};
  int NextState = 0;                 // -1 when that state is no more.
  std::vector<int> NextRandomState;  // When there are any, one of them is next.
  FIELDS(Event, Param, ConditionType, NextState, NextRandomState)
};

// Each list has one entry per card of the enemy.
struct AIState {
  static constexpr int ChildTransitions = 100;  // A transition numbered above it stays within a group state.

  int Id = 0;
  std::string Name;
  float Pressure = 0;
  std::vector<int> Ratios;
  std::vector<bool> ImmediateSpawns;  // At once when the state begins.
  std::vector<float> FixedSpawnRate;  // Seconds between two of a card, in patterns with DirectSpawnRate.
  std::vector<ScriptedAITransition> Transitions;
  std::vector<AIState> ChildStates;  // Any make it a group state.
  FIELDS(Id, Name, Pressure, Ratios, ImmediateSpawns, FixedSpawnRate, Transitions, ChildStates)

  void CopySettingsFrom(const AIState& source);  // All but who it is and its ratios.
  void ResetTransitionsToState(int id);          // That state is no more; also for its children.
};

struct ScriptedAIPattern {
  std::string Name;
  EnemyDefinition EnemyTeam;
  bool OverrideWithPvpAI = false;  // The mind that plays for absent players takes over.
  bool DirectSpawnRate = false;    // Fixed spawn rates in place of a pressure with ratios.
  int BeginningState = 0;          // When there is no such state, the lowest begins.
  std::map<int, AIState> States;
  std::vector<ScriptedAITransition> GlobalTransitions;
  FIELDS(Name, EnemyTeam, OverrideWithPvpAI, DirectSpawnRate, BeginningState, States, GlobalTransitions)
};

struct ScriptedAIMission {
  std::string PatternId;
  FIELDS(PatternId)
};

struct ScriptedAIDb {
  static constexpr int CurrentVersion = 2;

  int Version = 0;
  int IDCounter = 0;
  Lib::DbDictionary<std::string, ScriptedAIPattern> Definitions;
  Lib::DbDictionary<std::string, ScriptedAIMission> Missions;
  FIELDS(Version, IDCounter, Definitions, Missions)

  // For those who write behaviours.
  std::string CreateNew();  // Gives its id.
  void Delete(std::string_view id) { Definitions.Remove(id); }
  void Rename(std::string_view id, std::string_view newId);
  std::string Save();  // The text of its file.
};

}  // namespace App::Db::AI
