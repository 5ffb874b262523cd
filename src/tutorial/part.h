#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/ref.h"

namespace App::Tut {

// News for which a lesson waits, in the words of the screens: {"Click", "BtnQuests"}. Without more than a name it is
// every news of that kind.
struct Trigger {
  std::string Name;
  std::string Param;
  std::optional<std::string> Param2;  // None is something else than an empty one.
  float Delay = 0;                    // Of a lesson's first one: so many seconds later it begins.

  bool IsEqual(const Trigger& fired) const;
};

// One lesson: when it begins, what happens then, and what ends it. It is learnt for good.
class Part : public Tracked {
public:
  using Action = std::function<void()>;
  explicit Part(std::string id) : Id(std::move(id)) {}

  const std::string Id;
  // How the server wants its game. Otherwise the lesson never comes, and isn't missed.
  std::vector<std::function<bool()>> FeatureConditions;
  std::vector<std::function<bool()>> Conditions;           // All of them, asked in this order.
  std::vector<Trigger> StartTriggers;                      // One of them is enough.
  std::vector<Trigger> EndTriggers;                        // Without any, everything ends it.
  std::vector<Trigger> ResetTriggers = {{"SceneLoaded"}};  // These stop it in the middle.
  std::vector<Action> StartActions;
  std::vector<Action> EndActions;

  bool Started = false;
  bool Finished = false;

  bool CanStart(const Trigger& trigger) const;
  bool CanEnd(const Trigger& trigger) const { return EndTriggers.empty() || Any(EndTriggers, trigger); }
  bool MustReset(const Trigger& trigger) const { return Any(ResetTriggers, trigger); }
  bool IsEnabled() const;
  bool ConditionsFulfilled() const;
  void Start();
  void End();
  void Reset();  // It stops in the middle, and can begin anew.

  // What a lesson takes from the player while it runs (buttons, light, time) it gives back here, however it ends. Once
  // each.
  void AddCleanup(Action giveBack) { open.push_back(std::move(giveBack)); }
  void RunCleanups();

private:
  static bool Any(const std::vector<Trigger>& triggers, const Trigger& fired);

  std::vector<Action> open;
  bool isEnding = false;
};

}  // namespace App::Tut
