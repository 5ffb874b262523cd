#pragma once

#include <deque>
#include <vector>

#include "battle/sim/ecs/entity_manager.h"

namespace Lib::ECS {

// The timing information passed to a processor when it runs, in milliseconds.
struct RunContext {
  int TotalTime = 0;  // Time since the battle began. Can be between two simulation steps: see ProcessorScheduler.
  int FrameTime = 0;  // The duration that the processor has to simulate.
};

// Base class for the parts of a battle's rules that run regularly. Each run receives a snapshot of the entities that
// pass the filter.
class BaseProcessor {
public:
  BaseProcessor(EntityManager& manager, Filter filter) : entities(manager.Select(filter)) {}
  virtual ~BaseProcessor() = default;

  void RunSystem(const RunContext& context) {
    if (entities.Empty() && !shouldRunWhenEmpty) return;
    EntitySet selected = entities;
    Run(context, selected);
  }

protected:
  virtual void Run(const RunContext& context, const EntitySet& selected) = 0;
  bool shouldRunWhenEmpty = false;  // Whether to run even if no entity passes the filter.

private:
  const EntitySet& entities;
};

// Runs a battle's processors in the order they were added: most of them every simulation step, some at fixed intervals.
// If an interval ends in the middle of a step, there is an additional pass at that time, which also runs all processors
// without an interval.
class ProcessorScheduler : public RunContext {
public:
  // If `fixedTimeStep` is 0, the processor runs in every pass. The processor must outlive the last call to Run.
  void AddProcessor(BaseProcessor& processor, int fixedTimeStep, int tag);
  // Removes all processors with this tag. If this is called during a pass, the pass continues with the next index of
  // the shortened list, so it may skip processors.
  void RemoveByTag(int tag);
  void Run(int elapsedMs);

private:
  struct ExecutionOrder {
    BaseProcessor* processor;
    int tag;
    int fixedTimeStep;
    int nextRunTime = 0;
    int lastRunTime = 0;
  };
  int GetNextFixedUpdate() const;
  void RunOnce(int time);

  std::deque<ExecutionOrder> orders;  // Also contains removed processors, because one of them may still be running.
  std::vector<ExecutionOrder*> schedule;
};

}  // namespace Lib::ECS
