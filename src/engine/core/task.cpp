#include "engine/core/task.h"

#include <algorithm>

#include "engine/core/frame_time.h"
#include "engine/system/log.h"

namespace Engine {

TaskList::~TaskList() {
  for (size_t i = 0; i < tasks.size(); i++) {
    if (tasks[i]) Remove(*tasks[i]);
  }
}

void TaskList::Start(Task& task, Ref<Component> owner) {
  task.owner = owner;
  task.waitStartFrame = Time.Frame;
  task.index = tasks.size();
  tasks.push_back(&task);
  if (owner) owner->taskCount++;
}

void TaskList::Remove(Task& task) {
  tasks[task.index] = nullptr;
  if (Component* owner = task.owner.Get()) owner->taskCount--;
  task.Free();
}

void TaskList::End(Task& task) {
  if (task.isOver) return;
  task.isOver = true;
  if (!task.isStepping) Remove(task);
}

void TaskList::EndTasksOf(Component& owner, bool onlyIfEndsWhenInactive) {
  EndWhere([&](Task& task) { return task.owner == &owner && (task.endsWhenInactive || !onlyIfEndsWhenInactive); });
}

// Runs a task's next step. `step` returns true if the task has ended.
void TaskList::Run(Task& task, bool (Task::*step)()) {
  task.isStepping = true;
  bool isDone = (task.*step)();
  task.isStepping = false;
  if (!isDone && !task.isOver) return;

  // Tasks that were waiting for this one resume now. Tasks that only started waiting this frame resume next frame:
  // RunFrame runs them then, because their `awaited` has become null.
  Ref<Task> endedTask = &task;
  task.isOver = true;
  for (size_t i = 0; i < tasks.size(); i++) {
    Task* other = tasks[i];
    if (!other || other->isOver || other->awaited != endedTask || other->waitStartFrame == Time.Frame) continue;
    other->awaited = nullptr;
    Run(*other, &Task::Step);
  }
  Remove(task);
}

void TaskList::RunFrame() {
  nestingDepth++;
  for (size_t i = 0, end = tasks.size(); i < end; i++) {
    Task* task = tasks[i];
    if (task && !task->isStepping && task->waitStartFrame < Time.Frame && !task->awaited) Run(*task, &Task::Step);
  }
  if (--nestingDepth == 0) Compact();  // A nested call must not change the indices that the outer loop uses.
}

void TaskList::RunEndOfFrame() {
  nestingDepth++;
  isAtEndOfFrame = true;
  for (size_t i = 0, end = tasks.size(); i < end; i++) {
    if (tasks[i] && !tasks[i]->isStepping) Run(*tasks[i], &Task::StepAtEndOfFrame);
  }
  isAtEndOfFrame = false;
  if (--nestingDepth == 0) Compact();  // A nested call must not change the indices that the outer loop uses.
}

void TaskList::Compact() {
  if (std::erase(tasks, nullptr) == 0) return;
  for (size_t i = 0; i < tasks.size(); i++) tasks[i]->index = i;
}

}  // namespace Engine
