#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/fields.h"
#include "data/mission_records.h"

// The behaviour of the enemies in missions. A behaviour is a state machine: the current state determines how the enemy
// spawns units, and battle events trigger transitions between the states.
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
  // The threshold for the event, such as a number of seconds or a fraction of the lane. For kills, two numbers are
  // packed into it: the lowest 8 bits are the number of kills, and the next 8 bits are the 1-based index of a card in
  // the enemy's team, or 0 for any card.
  float Param = 0;
  ConditionTypes ConditionType = {};
  int NextState = 0;                 // -1 if the state was deleted.
  std::vector<int> NextRandomState;  // If not empty, the next state is chosen from this list at random.
  FIELDS(Event, Param, ConditionType, NextState, NextRandomState)
};

// One state of a behaviour: how the enemy spawns its cards. Ratios, ImmediateSpawns and FixedSpawnRate have one entry
// for each of the enemy's cards.
struct AIState {
  // Transitions with an index above this number don't switch to their next state, although it has to exist. Instead,
  // they select the child state with the same index in the current group state, if there is one.
  static constexpr int ChildTransitions = 100;

  int Id = 0;
  std::string Name;
  float Pressure = 0;
  std::vector<int> Ratios;
  std::vector<bool> ImmediateSpawns;  // Whether the card is spawned as soon as the state begins.
  std::vector<float> FixedSpawnRate;  // Seconds between two spawns of the card. Only for patterns with DirectSpawnRate.
  std::vector<ScriptedAITransition> Transitions;
  std::vector<AIState> ChildStates;  // A state with children is a group state.
  FIELDS(Id, Name, Pressure, Ratios, ImmediateSpawns, FixedSpawnRate, Transitions, ChildStates)

  void CopySettingsFrom(const AIState& source);  // Copies everything except the id, the name and the ratios.
  // Call this when the state with this id has been deleted. Replaces the id with -1 in all transitions to the
  // state, including those of the child states.
  void ResetTransitionsToState(int id);
};

struct ScriptedAIPattern {
  std::string Name;
  EnemyDefinition EnemyTeam;
  bool OverrideWithPvpAI = false;  // Uses the AI of arena opponents instead of the states.
  bool DirectSpawnRate = false;    // True if FixedSpawnRate determines the spawns, false if Pressure and Ratios do.
  int BeginningState = 0;  // The id of the initial state. If it doesn't exist, the state with the lowest id is used.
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

  // Functions for programs that edit behaviours.
  std::string CreateNew();  // Returns the id of the new behaviour.
  void Delete(std::string_view id) { Definitions.Remove(id); }
  void Rename(std::string_view id, std::string_view newId);
  std::string Save();  // Returns the behaviours in JSON format.
};

}  // namespace App::Db::AI
