/*
 * Runs the life cycle of a lesson, from matching fired events and checking conditions to its start
 * and end actions. End and Reset both run the registered cleanups, but End marks the lesson as
 * finished, while Reset clears Started instead.
 */
#include "tutorial/part.h"

#include <algorithm>
#include <utility>

#include "engine/system/log.h"

namespace App::Tut {

// Call it on the expected trigger, as the comparison isn't symmetric: {"Click"} matches a click on
// anything, but {"MapRegionReady", "1", "1"} doesn't match region "2".
bool Trigger::IsEqual(const Trigger& fired) const {
  if (Name != fired.Name) return false;
  bool hasParameters = !Param.empty() || (Param2 && !Param2->empty());
  if (!hasParameters) return true;  // Matches every event with this name.
  return Param == fired.Param && Param2 == fired.Param2;
}

bool Part::MatchesAny(const std::vector<Trigger>& triggers, const Trigger& fired) {
  return std::ranges::any_of(triggers, [&](const Trigger& trigger) { return trigger.IsEqual(fired); });
}

bool Part::CanStart(const Trigger& trigger) const { return MatchesAny(StartTriggers, trigger); }

static bool AreAllFulfilled(const std::vector<std::function<bool()>>& conditions) {
  return std::ranges::all_of(conditions, [](const auto& condition) { return condition(); });
}
bool Part::IsEnabled() const { return AreAllFulfilled(FeatureConditions); }
bool Part::ConditionsFulfilled() const { return IsEnabled() && AreAllFulfilled(Conditions); }

void Part::Start() {
  Started = true;
  for (const Action& action : StartActions) action();
}

void Part::End() {
  if (isEnding) return;  // The end actions can send UI events, which may call this function again.
  isEnding = true;
  for (const Action& action : EndActions) Engine::RunGuarded("the end of the lesson " + Id, action);
  RunCleanups();
  isEnding = false;
  Finished = true;
}

void Part::Reset() {
  RunCleanups();
  Started = false;
}

void Part::RunCleanups() {
  // Runs the newest cleanup first. The list is emptied beforehand, so a nested call can't run the
  // same cleanups twice.
  for (std::vector<Action> pending = std::exchange(cleanups, {}); !pending.empty(); pending.pop_back())
    Engine::RunGuarded("the cleanup of the lesson " + Id, pending.back());
}

}  // namespace App::Tut
