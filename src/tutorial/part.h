#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/ref.h"

namespace App::Tut {

// A UI event that a lesson waits for, such as {"Click", "BtnQuests"}. If only the name is set, it matches every event
// with that name.
struct Trigger {
  std::string Name;
  std::string Param;
  std::optional<std::string> Param2;  // Unset and empty are different values.
  float Delay = 0;                    // Seconds until the lesson starts. Only read from the first start trigger.

  bool IsEqual(const Trigger& fired) const;
};

// A tutorial lesson: when it starts, what it does, and what ends it. A finished lesson isn't repeated, unless a later
// lesson in the same group is interrupted.
class Part : public Tracked {
public:
  using Action = std::function<void()>;
  explicit Part(std::string id) : Id(std::move(id)) {}

  const std::string Id;
  // Conditions that depend on which features the server has enabled. If any is false, the lesson is never taught, and
  // the tutorial counts as finished without it.
  std::vector<std::function<bool()>> FeatureConditions;
  std::vector<std::function<bool()>> Conditions;  // All of them have to be true. Checked in this order.
  std::vector<Trigger> StartTriggers;             // Any of them starts the lesson.
  std::vector<Trigger> EndTriggers;               // Any of them ends the lesson. If there are none, any event does.
  std::vector<Trigger> ResetTriggers = {{"SceneLoaded"}};  // Any of them interrupts the lesson.
  std::vector<Action> StartActions;
  std::vector<Action> EndActions;

  bool Started = false;
  bool Finished = false;

  bool CanStart(const Trigger& trigger) const;
  bool CanEnd(const Trigger& trigger) const { return EndTriggers.empty() || MatchesAny(EndTriggers, trigger); }
  bool ShouldReset(const Trigger& trigger) const { return MatchesAny(ResetTriggers, trigger); }
  bool IsEnabled() const;
  bool ConditionsFulfilled() const;
  void Start();
  void End();
  void Reset();  // Interrupts the lesson. It can start again later.

  // Registers a callback that undoes a change, for example by enabling buttons or resuming the battle. It is called
  // once: when the lesson ends or is interrupted, or earlier if the scene changes or the battle ends.
  void AddCleanup(Action cleanup) { cleanups.push_back(std::move(cleanup)); }
  void RunCleanups();

private:
  static bool MatchesAny(const std::vector<Trigger>& triggers, const Trigger& fired);

  std::vector<Action> cleanups;
  bool isEnding = false;
};

}  // namespace App::Tut
