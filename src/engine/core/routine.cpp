/*
 * Runs coroutines and delayed calls as tasks of the current World's TaskList. A co_await stores
 * what the routine waits for in its promise and suspends it; the TaskList then calls Step or
 * StepAtEndOfFrame, which resume the coroutine once the wait is over. Both return true at the end
 * of the work, and the TaskList then frees the task.
 */
#include "engine/core/routine.h"

#include "engine/core/frame_time.h"
#include "engine/core/object.h"
#include "engine/core/world.h"
#include "engine/system/clock.h"
#include "engine/system/log.h"

namespace Engine {

namespace {

// Frames add up to a little less than the seconds that they make.
constexpr double almost = 1e-5;

class DelayedCall final : public Task {
public:
  // If Time.Now is 10 and the delay is 0.5, the call is due at 10.49999.
  DelayedCall(float seconds, std::function<void()> call, std::string_view name)
      : Name(name), due(Time.Now + double(seconds) - almost), call(std::move(call)) {}
  const std::string Name;

private:
  bool Step() override {
    if (Time.Now < due) return false;
    Guard("a delayed call", call);
    return true;
  }
  double due;
  std::function<void()> call;
};

bool IsCallOf(Task& task, const Component& owner, std::string_view name) {
  auto* call = dynamic_cast<DelayedCall*>(&task);
  return call && task.Owner() == &owner && (name.empty() || call->Name == name);
}

}  // namespace

Routine::~Routine() {
  // Only a routine that was never handed to the TaskList still has its frame here, because Run
  // takes the frame away.
  if (frame) frame.destroy();
}

RoutineHandle RoutineHandle::Run(Ref<Component> owner, Routine routine) {
  RoutineHandle handle;
  if (!owner->Owner()->IsActive()) {
    Log(Severity::Error, "can't start a routine on an inactive object", owner->Describe());
    return handle;
  }
  RoutinePromise& promise = std::exchange(routine.frame, nullptr).promise();
  handle.running = &promise;
  TaskList& tasks = World::Current().Tasks;
  // Delayed calls leave this unset, so they can outlast their owner's deactivation.
  promise.endsWhenInactive = true;
  tasks.Start(promise, owner);
  // Takes the first step within the caller's frame instead of waiting for RunFrame.
  tasks.Run(promise, &Task::Step);
  return handle;
}

void RoutineHandle::Stop() {
  if (running) World::Current().Tasks.End(*running);
}

void StopRoutines(Component& owner) {
  World::Current().Tasks.EndWhere(
      [&](Task& task) { return task.Owner() == &owner && dynamic_cast<RoutinePromise*>(&task); });
}

RoutinePromise::RoutinePromise() = default;

void RoutinePromise::unhandled_exception() {
  // Rethrows the current exception inside Guard. The coroutine then goes to its final suspend
  // point, so the task ends like a finished one.
  Guard([&] { return "a routine of " + (Owner() ? Owner()->Describe() : "nobody"); }, [] { throw; });
}

std::suspend_always RoutinePromise::await_transform(Wait next) {
  wait = std::move(next);
  since = Time.Frame;
  beganAtEndOfFrame = World::Current().Tasks.isAtEndOfFrame;
  // For a condition, this is not a limit but the time from which Step complains about the wait.
  double seconds = double(wait.seconds) - almost;
  due = wait.what == Wait::For::RealTime ? Clock::RealSeconds() + seconds : Time.Now + seconds;
  return {};
}

std::suspend_always RoutinePromise::await_transform(const RoutineHandle& other) {
  // The TaskList doesn't step this routine in RunFrame until the awaited one has ended. If that is
  // null, this is a plain wait for the next frame.
  awaited = other.running;
  return await_transform(NextFrame());
}

std::suspend_always RoutinePromise::await_transform(Routine routine) {
  return await_transform(RoutineHandle::Run(Owner(), std::move(routine)));
}

bool RoutinePromise::Step() {
  switch (wait.what) {
    case Wait::For::Frame: return Resume();
    case Wait::For::GameTime: return Time.Now >= due && Resume();
    case Wait::For::RealTime: return Clock::RealSeconds() >= due && Resume();
    case Wait::For::Condition:
      // The condition is tested before the time, so a late success resumes without a complaint.
      // After a complaint, the wait goes on.
      if (wait.condition()) return Resume();
      if (wait.name && Time.Now >= due)
        World::Current().Complain((Owner() ? Owner()->Describe() : "nobody") + " still waits for " + wait.name);
      return false;
    case Wait::For::EndOfFrame: return false;
  }
  return false;
}

bool RoutinePromise::StepAtEndOfFrame() {
  // A wait that began in the end-of-frame pass of frame 10 resumes at the end of frame 11. One
  // that began earlier in frame 10 resumes at the end of that frame.
  if (wait.what != Wait::For::EndOfFrame || (beganAtEndOfFrame && since == Time.Frame)) return false;
  return Resume();
}

bool RoutinePromise::Resume() {
  auto frame = std::coroutine_handle<RoutinePromise>::from_promise(*this);
  frame.resume();
  return frame.done();
}

// The promise lives inside the coroutine frame, so the frame must be destroyed instead of deleting
// the task.
void RoutinePromise::Free() { std::coroutine_handle<RoutinePromise>::from_promise(*this).destroy(); }

void CallLater(Ref<Component> owner, float seconds, std::function<void()> call, std::string_view name) {
  // The TaskList deletes the task when it ends. Even with a delay of 0, the call runs no earlier
  // than the next frame.
  World::Current().Tasks.Start(*new DelayedCall(seconds, std::move(call), name), &*owner);
}

void CancelCalls(Component& owner, std::string_view name) {
  // An empty name cancels all delayed calls of the owner.
  World::Current().Tasks.EndWhere([&](Task& task) { return IsCallOf(task, owner, name); });
}

bool IsCallWaiting(const Component& owner, std::string_view name) {
  // A call that is just running still counts as waiting, because it is marked as over only after
  // its step, unless it was cancelled.
  return World::Current().Tasks.Has([&](Task& task) { return IsCallOf(task, owner, name); });
}

}  // namespace Engine
