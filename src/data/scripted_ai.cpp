/*
 * Supports editing enemy behaviours: creating, renaming and saving them, copying settings between
 * states and detaching transitions from a deleted state.
 */
#include "data/scripted_ai.h"

#include <algorithm>

namespace App::Db::AI {

void AIState::CopySettingsFrom(const AIState& source) {
  Pressure = source.Pressure;
  ImmediateSpawns = source.ImmediateSpawns;
  FixedSpawnRate = source.FixedSpawnRate;
  Transitions = source.Transitions;
  ChildStates = source.ChildStates;
}

// Covers only this state and its descendants, so a pattern's other states and its
// GlobalTransitions need their own pass.
void AIState::ResetTransitionsToState(int id) {
  constexpr int deletedState = -1;
  for (ScriptedAITransition& transition : Transitions) {
    // NextState is ignored while this list has entries. With id 4, {4, 7, 4} becomes {-1, 7, -1}.
    if (!transition.NextRandomState.empty()) std::ranges::replace(transition.NextRandomState, id, deletedState);
    else if (transition.NextState == id) transition.NextState = deletedState;
  }
  for (AIState& child : ChildStates) child.ResetTransitionsToState(id);
}

std::string ScriptedAIDb::CreateNew() {
  // The counter advances even if the id is taken and this throws, so the next call tries another
  // id.
  std::string id = "ai" + std::to_string(IDCounter++);
  if (Definitions.Contains(id)) throw Error("there already is a behaviour " + id);
  ScriptedAIPattern& pattern = Definitions.GetOrAdd(id);
  pattern.DirectSpawnRate = true;
  pattern.EnemyTeam = {.Name = "DummyBoss", .SkinId = "DummyBoss", .Health = 1, .Level = 1};
  return id;
}

void ScriptedAIDb::Rename(std::string_view id, std::string_view newId) {
  if (Definitions.Contains(newId)) throw Error("there already is a behaviour " + std::string(newId));
  // Copied before the removal, which discards the original entry.
  ScriptedAIPattern pattern = Definitions[id];
  Definitions.Remove(id);
  Definitions.Set(newId, std::move(pattern));
}

std::string ScriptedAIDb::Save() {
  Version = CurrentVersion;
  return WriteRecord(*this, {.HasEnumNames = true}).WriteIndented();
}

}  // namespace App::Db::AI
