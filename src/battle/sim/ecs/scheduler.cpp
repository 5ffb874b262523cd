/*
 * Advances the battle's clock in passes: Run makes one at each time an interval ends before the
 * new time, then a last one at the new time, and RunOnce runs the processors that are due.
 */
#include "battle/sim/ecs/scheduler.h"

#include <limits>

namespace Lib::ECS {

void ProcessorScheduler::AddProcessor(BaseProcessor& processor, int fixedTimeStep, int tag) {
  schedule.push_back(&orders.emplace_back(ExecutionOrder{&processor, tag, fixedTimeStep}));
}

void ProcessorScheduler::RemoveByTag(int tag) {
  // Tags are compared as bits: the argument 2 removes processors tagged 2 or 6, but 6 doesn't
  // remove those tagged 2.
  std::erase_if(schedule, [tag](const ExecutionOrder* order) { return (order->tag & tag) == tag; });
}

int ProcessorScheduler::GetNextFixedUpdate() const {
  int next = std::numeric_limits<int>::max();
  for (const ExecutionOrder* order : schedule) {
    if (order->fixedTimeStep > 0) next = std::min(next, order->nextRunTime);
  }
  return next;
}

// With one interval of 50 ms, a first Run(120) makes passes at 0, 50, 100 and 120, so processors
// without an interval get frame times of 0, 50, 50 and 20.
void ProcessorScheduler::Run(int elapsedMs) {
  int endTime = TotalTime + elapsedMs;
  // Processors with a fixed interval run exactly when it ends, which can be before endTime.
  for (int nextTime = GetNextFixedUpdate(); nextTime < endTime; nextTime = GetNextFixedUpdate()) {
    TotalTime = nextTime;
    RunOnce(nextTime);
  }
  TotalTime = endTime;
  RunOnce(endTime);
}

void ProcessorScheduler::RunOnce(int time) {
  for (size_t i = 0; i < schedule.size(); i++) {  // By index, because a processor can call RemoveByTag.
    ExecutionOrder& order = *schedule[i];
    if (order.nextRunTime > time) continue;
    if (order.fixedTimeStep > 0) {
      FrameTime = order.fixedTimeStep;
      order.processor->RunSystem(*this);
      order.lastRunTime += order.fixedTimeStep;
      order.nextRunTime += order.fixedTimeStep;
    } else {
      FrameTime = time - order.lastRunTime;
      order.processor->RunSystem(*this);
      order.lastRunTime = order.nextRunTime = time;
    }
  }
}

}  // namespace Lib::ECS
