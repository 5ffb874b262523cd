#include "common/scheduler.h"

#include "engine/system/log.h"

namespace App {

ScheduledAction& Scheduler::Add(ScheduledAction::Handler handler) {
  return *actions.emplace_back(std::make_unique<ScheduledAction>(std::move(handler)));
}

void Scheduler::Remove(Ref<ScheduledAction> action) {
  if (action) action->isRemoved = true;
}

void Scheduler::Update(int64_t now) {
  // Erases removed actions, but only at the end of the outermost call to Update. An action's handler may call Update
  // again while the outer call is still iterating over the list.
  struct UpdateScope {
    Scheduler& scheduler;
    explicit UpdateScope(Scheduler& scheduler) : scheduler(scheduler) { scheduler.nestingDepth++; }
    ~UpdateScope() {
      if (--scheduler.nestingDepth == 0)
        std::erase_if(scheduler.actions, [](auto& action) { return action->isRemoved; });
    }
  } scope(*this);

  for (size_t i = 0; i < actions.size(); i++) {
    ScheduledAction& action = *actions[i];
    if (action.isRemoved || action.nextTime >= now) continue;
    // Set the next time before calling the handler. Otherwise, a handler that calls Update would be called recursively,
    // and a handler couldn't set its own next time.
    if (action.interval > 0) action.nextTime += action.interval;
    if (action.isOnce) action.isRemoved = true;
    Engine::RunGuarded("a scheduled action", [&] { action.handler(now); });
  }
}

}  // namespace App
