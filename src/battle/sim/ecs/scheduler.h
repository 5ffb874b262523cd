#pragma once

#include <deque>
#include <vector>

#include "battle/sim/ecs/entity_manager.h"

namespace Lib::ECS {

// What the battle's clock shows to the rule that runs now, in milliseconds.
struct RunContext {
  int TotalTime = 0;  // Since the battle began. It can lie inside a step.
  int FrameTime = 0;  // How much of it this rule has to make up for.
};

// One rule of the battle. Each time it runs over the entities that it is about, as they stood when its turn came.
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
  bool shouldRunWhenEmpty = false;  // It has something to do even when there is no entity for it.

private:
  const EntitySet& entities;
};

// Runs the rules of a battle in the order in which they were added: most of them with every step, some with a period
// of their own. Whenever one of those is due inside a step, there is an extra pass of all that run with every step.
class ProcessorScheduler : public RunContext {
public:
  // A period of 0 is every pass. The processor is the caller's and stays until the scheduler goes.
  void AddProcessor(BaseProcessor& processor, int fixedTimeStep, int tag);
  void RemoveByTag(int tag);  // Also from inside a pass, which then goes on by position over what is left.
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

  std::deque<ExecutionOrder> orders;  // All that were ever added: a running one may be removed meanwhile.
  std::vector<ExecutionOrder*> schedule;
};

}  // namespace Lib::ECS
