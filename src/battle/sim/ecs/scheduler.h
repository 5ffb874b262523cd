#pragma once

#include <deque>
#include <vector>

#include "battle/sim/ecs/entity_manager.h"

namespace Lib::ECS {

// The times that a processor gets when it runs, in milliseconds.
struct RunContext {
  int TotalTime = 0;  // Time since the battle began. Not necessarily a multiple of the simulation step.
  int FrameTime = 0;  // The time that the processor has to simulate.
};

// A part of the battle's rules that runs regularly. Each run gets the entities that pass the filter when the run
// starts.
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

// Runs the processors of a battle in the order in which they were added: most of them in every simulation step, some at
// fixed intervals. When such an interval ends within a step, there is an additional pass, in which all processors
// without an interval run, too.
class ProcessorScheduler : public RunContext {
public:
  // With a `fixedTimeStep` of 0, the processor runs in every pass. The processor has to exist until the last Run.
  void AddProcessor(BaseProcessor& processor, int fixedTimeStep, int tag);
  // Removes all processors with this tag. Can be called during a pass. The pass then continues with the next index in
  // the shorter list, so it can skip processors.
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
