/*
 * Runs delayed calls and coroutines as tasks in the current world's TaskList. Each co_await stores
 * in the promise what to wait for and suspends the coroutine. Step and StepAtEndOfFrame check
 * whether that wait is over, resume the coroutine if so, and return true once the whole task has
 * ended. A Coroutine owns its frame until CoroutineHandle::Run hands it to the TaskList.
 */
#include "engine/core/coroutine.h"

#include "engine/core/frame_time.h"
#include "engine/core/object.h"
#include "engine/core/world.h"
#include "engine/system/clock.h"
#include "engine/system/log.h"

namespace Engine {

namespace {

// Tolerance for rounding errors: a second's worth of frames can add up to slightly less than a second.
constexpr double timeEpsilon = 1e-5;

class DelayedCall final : public Task {
public:
  DelayedCall(float seconds, std::function<void()> call, std::string_view name)
      : Name(name), dueTime(Time.Now + double(seconds) - timeEpsilon), call(std::move(call)) {}
  const std::string Name;

private:
  bool Step() override {
    // Returning false keeps the call waiting. It returns true after the call, so the call is made
    // only once.
    if (Time.Now < dueTime) return false;
    RunGuarded("a delayed call", call);
    return true;
  }
  double dueTime;
  std::function<void()> call;
};

bool IsCallOf(Task& task, const Component& owner, std::string_view name) {
  auto* call = dynamic_cast<DelayedCall*>(&task);
  // An empty name matches all of the owner's delayed calls. Coroutines are not matched, because
  // the cast fails for them.
  return call && task.Owner() == &owner && (name.empty() || call->Name == name);
}

}  // namespace

// The frame is null if it was moved to another Coroutine or handed over by Run.
Coroutine::~Coroutine() {
  if (frame) frame.destroy();
}

CoroutineHandle CoroutineHandle::Run(Ref<Component> owner, Coroutine routine) {
  CoroutineHandle handle;
  // On this path `routine` still owns the frame and destroys it. The empty handle counts as ended,
  // so awaiting it only costs a frame.
  if (!owner->Owner()->IsActive()) {
    Log(Severity::Error, "can't start a coroutine on an inactive object", owner->Describe());
    return handle;
  }
  // From now on, the TaskList owns the coroutine.
  CoroutinePromise& promise = std::exchange(routine.frame, nullptr).promise();
  handle.running = &promise;
  TaskList& tasks = World::Current().Tasks;
  promise.endsWhenInactive = true;
  // The owner must be set before the first step, because the coroutine may start others with the
  // same owner.
  tasks.Start(promise, owner);
  // A new promise waits for NextFrame, which Step treats as already over, so the coroutine starts
  // immediately. It may even end here.
  tasks.Run(promise, &Task::Step);
  return handle;
}

void CoroutineHandle::Stop() {
  if (running) World::Current().Tasks.End(*running);
}

// Delayed calls of the owner keep waiting, because only coroutine promises match.
void StopCoroutines(Component& owner) {
  World::Current().Tasks.EndWhere(
      [&](Task& task) { return task.Owner() == &owner && dynamic_cast<CoroutinePromise*>(&task); });
}

CoroutinePromise::CoroutinePromise() = default;

void CoroutinePromise::unhandled_exception() {
  // This runs while the exception is being handled, so `throw` raises it again inside RunGuarded.
  // Afterwards the coroutine goes to its final suspension and counts as ended.
  RunGuarded([&] { return "a coroutine of " + (Owner() ? Owner()->Describe() : "a destroyed component"); },
             [] { throw; });
}

std::suspend_always CoroutinePromise::await_transform(Wait newWait) {
  wait = std::move(newWait);
  waitStartFrame = Time.Frame;
  beganAtEndOfFrame = World::Current().Tasks.isAtEndOfFrame;
  double seconds = double(wait.seconds) - timeEpsilon;  // Otherwise, rounding errors could cost another frame.
  // Seconds(2) at game time 10 gives 11.99999. Frame and EndOfFrame waits don't use this value.
  resumeTime = wait.kind == Wait::Kind::RealTime ? Clock::RealSeconds() + seconds : Time.Now + seconds;
  return {};
}

std::suspend_always CoroutinePromise::await_transform(const CoroutineHandle& other) {
  awaited = other.running;  // TaskList only resumes this coroutine once the other one has ended.
  return await_transform(NextFrame());
}

std::suspend_always CoroutinePromise::await_transform(Coroutine routine) {
  // Run executes the new coroutine up to its first wait before this one is suspended.
  return await_transform(CoroutineHandle::Run(Owner(), std::move(routine)));
}

// The result tells whether the coroutine has ended, not whether the wait is over: it is also false
// if the coroutine was resumed and reached another co_await.
bool CoroutinePromise::Step() {
  switch (wait.kind) {
    case Wait::Kind::Frame: return Resume();
    case Wait::Kind::GameTime: return Time.Now >= resumeTime && Resume();
    case Wait::Kind::RealTime: return Clock::RealSeconds() >= resumeTime && Resume();
    case Wait::Kind::Condition:
      if (wait.condition()) return Resume();
      // For a condition, the wait is reported as too long from `resumeTime` on.
      if (wait.name && Time.Now >= resumeTime)
        World::Current().ReportProblem((Owner() ? Owner()->Describe() : "a destroyed component") +
                                       " is still waiting for " + wait.name);
      return false;
    case Wait::Kind::EndOfFrame: return false;  // StepAtEndOfFrame resumes it.
  }
  return false;
}

bool CoroutinePromise::StepAtEndOfFrame() {
  if (wait.kind != Wait::Kind::EndOfFrame) return false;
  // A wait that began at the end of this frame lasts until the end of the next one.
  bool hasJustBegun = beganAtEndOfFrame && waitStartFrame == Time.Frame;
  // A wait that began at the end of frame 7 is over at the end of frame 8, but one that began
  // earlier in frame 7 is over at the end of frame 7.
  return !hasJustBegun && Resume();
}

bool CoroutinePromise::Resume() {
  auto frame = std::coroutine_handle<CoroutinePromise>::from_promise(*this);
  frame.resume();
  // final_suspend keeps the finished frame alive, so done() can still be asked here. The frame
  // must be destroyed separately, by Free.
  return frame.done();
}

// The promise is part of the frame, so this object no longer exists afterwards.
void CoroutinePromise::Free() { std::coroutine_handle<CoroutinePromise>::from_promise(*this).destroy(); }

void CallLater(Ref<Component> owner, float seconds, std::function<void()> call, std::string_view name) {
  // Unlike CoroutineHandle::Run, this doesn't step the new task, even if `seconds` is 0.
  World::Current().Tasks.Start(*new DelayedCall(seconds, std::move(call), name), &*owner);
}

void CancelCalls(Component& owner, std::string_view name) {
  World::Current().Tasks.EndWhere([&](Task& task) { return IsCallOf(task, owner, name); });
}

bool IsCallWaiting(const Component& owner, std::string_view name) {
  return World::Current().Tasks.Has([&](Task& task) { return IsCallOf(task, owner, name); });
}

}  // namespace Engine
