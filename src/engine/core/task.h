#pragma once

#include <cstdint>
#include <vector>

#include "base/ref.h"
#include "engine/core/component.h"

namespace Engine {

// Work that spans several frames: a coroutine, a delayed call or a tween. A task that is started or begins to wait in
// one frame resumes no earlier than the next frame, unless it waits for the end of the frame.
class Task : public Tracked {
public:
  virtual ~Task() = default;
  Component* Owner() const { return owner.Get(); }  // Null if it has no owner, or the owner has been destroyed.

protected:
  virtual bool Step() = 0;  // Returns true when the task has ended.
  virtual bool StepAtEndOfFrame() { return false; }
  virtual void Free() { delete this; }

  int64_t waitStartFrame = 0;  // The frame in which the task was started or last began to wait.

private:
  friend class TaskList;
  Ref<Component> owner;
  Ref<Task> awaited;  // The task that this one is waiting for, or null.
  size_t index = 0;
  bool endsWhenInactive = false;
  bool isStepping = false;
  bool isOver = false;

  friend class CoroutineHandle;
  friend class CoroutinePromise;
};

// All tasks, in the order they were started.
class TaskList {
public:
  ~TaskList();
  void Start(Task& task, Ref<Component> owner);
  void End(Task& task);  // Stops a task early. A task that stops itself still runs until its next wait.
  void EndTasksOf(Component& owner, bool onlyIfEndsWhenInactive);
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
  std::vector<Task*> tasks;  // Contains null for finished tasks until Compact is called.
  int nestingDepth = 0;
  bool isAtEndOfFrame = false;
};

}  // namespace Engine
