#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "base/ref.h"

namespace App {

// One thing to do later or again. Left as it was added, it runs every frame.
class ScheduledAction : public Tracked {
public:
  using Handler = std::function<void(int64_t now)>;
  explicit ScheduledAction(Handler handler) : handler(std::move(handler)) {}

  ScheduledAction& At(int64_t time) {
    nextTime = time;
    return *this;
  }  // From the first second after `time`.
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

// What the client does by the frame clock: sending the player's decisions, waiting steps of lessons, refreshes. One
// that fails holds up no other.
class Scheduler {
public:
  ScheduledAction& Add(ScheduledAction::Handler handler);  // Keep a Ref to it to remove it later.
  void Remove(Ref<ScheduledAction> action);
  void Update(int64_t now);  // One pass, in the order of adding; what a handler adds still belongs to it.

private:
  std::vector<std::unique_ptr<ScheduledAction>> actions;
  int nestingDepth = 0;  // Handlers may bring on another pass. Removed actions are only dropped after the outermost.
};

}  // namespace App
