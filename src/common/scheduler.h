#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "base/ref.h"

namespace App {

// A callback that the Scheduler runs once or repeatedly. By default, it runs every frame.
class ScheduledAction : public Tracked {
public:
  using Handler = std::function<void(int64_t now)>;
  explicit ScheduledAction(Handler handler) : handler(std::move(handler)) {}

  // Schedules the action for the first frame whose time, in whole Unix seconds, is greater than `time`.
  ScheduledAction& At(int64_t time) {
    nextTime = time;
    return *this;
  }
  ScheduledAction& Repeat(int64_t seconds) {
    interval = seconds;
    return *this;
  }
  ScheduledAction& Once() {
    isOnce = true;
    return *this;
  }
  int64_t NextTime() const { return nextTime; }

private:
  friend class Scheduler;
  Handler handler;
  int64_t nextTime = 0;
  int64_t interval = 0;
  bool isOnce = false;
  bool isRemoved = false;
};

// Runs scheduled actions when they are due, for example to send the player's decisions to the server. If an action
// throws, the others still run.
class Scheduler {
public:
  ScheduledAction& Add(ScheduledAction::Handler handler);  // To remove the action later, keep a Ref to it.
  void Remove(Ref<ScheduledAction> action);
  // Runs all actions that are due, in the order they were added. This includes due actions that are added during the
  // call.
  void Update(int64_t now);

private:
  std::vector<std::unique_ptr<ScheduledAction>> actions;
  int nestingDepth = 0;  // Handlers can call Update again. Removed actions are deleted after the outermost call.
};

}  // namespace App
