#pragma once

#include <cstdint>
#include <vector>

#include "base/ref.h"
#include "engine/core/component.h"

namespace Engine {

// Something that goes on over several frames: a routine, a delayed call, a tween. What starts or begins to wait in
// one frame goes on in the next one at the earliest.
class Task : public Tracked {
public:
  virtual ~Task() = default;
  Component* Owner() const { return owner.Get(); }  // Null when it has none or the owner is gone.

protected:
  virtual bool Step() = 0;  // Whether it is over now.
  virtual bool StepAtEndOfFrame() { return false; }
  virtual void Free() { delete this; }

  int64_t since = 0;  // The frame in which it last began something.

private:
  friend class TaskList;
  Ref<Component> owner;
  Ref<Task> awaited;  // Goes on as soon as that one has ended.
  size_t place = 0;
  bool endsWhenInactive = false;
  bool isStepping = false;
  bool isOver = false;

  friend class CoroutineHandle;
  friend class CoroutinePromise;
};

// All tasks, in the order in which they were started.
class TaskList {
public:
  ~TaskList();
  void Start(Task& task, Ref<Component> owner);
  void End(Task& task);  // Silently. One that ends itself still runs on to its next wait.
  void EndAllOf(Component& owner, bool onlyThoseThatNeedActivity);
  template <class Test>
  void EndWhere(const Test& test) {
    for (size_t i = 0; i < tasks.size(); i++) {
      if (tasks[i] && !tasks[i]->isOver && test(*tasks[i])) End(*tasks[i]);
    }
  }
  template <class Test>
  bool Has(const Test& test) const {
    for (Task* task : tasks) {
      if (task && !task->isOver && test(*task)) return true;
    }
    return false;
  }

  void RunFrame();
  void RunEndOfFrame();

private:
  friend class CoroutineHandle;
  friend class CoroutinePromise;
  void Run(Task& task, bool (Task::*step)());
  void Remove(Task& task);
  void Compact();
  std::vector<Task*> tasks;  // With gaps, which Sweep closes.
  int nestingDepth = 0;
  bool isAtEndOfFrame = false;
};

}  // namespace Engine
