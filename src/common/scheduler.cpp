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
  struct Pass {
    Scheduler& scheduler;
    explicit Pass(Scheduler& of) : scheduler(of) { scheduler.nestingDepth++; }
    ~Pass() {
      if (--scheduler.nestingDepth == 0)
        std::erase_if(scheduler.actions, [](auto& action) { return action->isRemoved; });
    }
  } pass(*this);

  for (size_t i = 0; i < actions.size(); i++) {
    ScheduledAction& action = *actions[i];
    if (action.isRemoved || action.nextTime >= now) continue;
    // Moved on before the call, so that one that fails isn't due again at once, and one that sets a new time keeps it.
    if (action.interval > 0) action.nextTime += action.interval;
    if (action.isOnce) action.isRemoved = true;
    Engine::RunGuarded("a scheduled action", [&] { action.handler(now); });
  }
}

}  // namespace App
