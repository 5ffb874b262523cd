#pragma once

#include <coroutine>
#include <functional>
#include <string_view>
#include <type_traits>
#include <utility>

#include "base/ref.h"
#include "engine/core/component.h"
#include "engine/core/task.h"

namespace Engine {

class CoroutinePromise;

// Game code that takes its time:
//
//   Routine FadeIn(Ref<Image> image, float seconds) {  // Parameters by value: references die at the first wait.
//     for (float t = 0; image && t < seconds; t += Time.Step) {
//       image->SetAlpha(t / seconds);
//       co_await NextFrame();
//     }
//   }
//   Run(this, FadeIn(image, 0.15f));
//
// Free and member functions can be routines; lambdas that capture can't, for what they capture dies with them. Don't
// write a {record} or a lambda with captures by value within a co_await: g++ 12 destroys them twice. Capture by
// reference, or declare a local variable first. The test "co_await" finds what breaks this rule.
class [[nodiscard]] Coroutine {
public:
  using promise_type = CoroutinePromise;
  explicit Coroutine(std::coroutine_handle<CoroutinePromise> frame) : frame(frame) {}
  Coroutine(Coroutine&& other) noexcept : frame(std::exchange(other.frame, nullptr)) {}
  Coroutine& operator=(Coroutine&& other) noexcept {
    std::swap(frame, other.frame);
    return *this;
  }
  ~Coroutine();  // One that was never run is dropped.

private:
  friend class CoroutineHandle;
  std::coroutine_handle<CoroutinePromise> frame;
};

// A routine that was run. `co_await` it to wait for its end, which costs at least a frame; one that was stopped or
// refused counts as ended.
class CoroutineHandle {
public:
  CoroutineHandle() = default;
  bool IsRunning() const { return bool(running); }
  void Stop();

  // The first step runs in here. It ends with its owner, and for good when the owner's object is deactivated; on an
  // inactive one it doesn't start.
  static CoroutineHandle Run(Ref<Component> owner, Coroutine routine);

private:
  friend class CoroutinePromise;
  Ref<CoroutinePromise> running;
};

inline CoroutineHandle Run(Ref<Component> owner, Coroutine routine) {
  return CoroutineHandle::Run(owner, std::move(routine));
}
void StopCoroutines(Component& owner);

// What a routine can wait for, as in `co_await Seconds(2)`.
class Wait {
public:
  enum class Kind { Frame, GameTime, RealTime, EndOfFrame, Condition };
  static constexpr float WarningDelay = 15;
  explicit Wait(Kind what, float seconds = 0, std::function<bool()> condition = nullptr, const char* name = nullptr)
      : what(what), seconds(seconds), condition(std::move(condition)), name(name) {}

private:
  friend class CoroutinePromise;
  Kind what;
  float seconds;
  std::function<bool()> condition;
  const char* name;  // Of what must come soon.
};
inline Wait NextFrame() { return Wait(Wait::Kind::Frame); }
inline Wait Seconds(float seconds) { return Wait(Wait::Kind::GameTime, seconds); }  // Of game time.
inline Wait RealSeconds(float seconds) { return Wait(Wait::Kind::RealTime, seconds); }
inline Wait EndOfFrame() { return Wait(Wait::Kind::EndOfFrame); }  // After drawing.
// The condition is asked once a frame. `what` names something that must come soon, such as an animation's event: when
// it doesn't, the log says who waits for it.
template <class Condition>
Wait Until(Condition condition, const char* what = nullptr) {
  static_assert(std::is_trivially_destructible_v<Condition>, "capture by reference: see Routine");
  return Wait(Wait::Kind::Condition, Wait::WarningDelay, condition, what);
}

// Calls `call` after some game time, at the earliest in the next frame. It outlives the deactivation of its owner's
// object, and only ends with the owner. The same call may wait several times; a name lets all of that name be dropped.
void CallLater(Ref<Component> owner, float seconds, std::function<void()> call, std::string_view name = {});
void CancelCalls(Component& owner, std::string_view name = {});  // Without a name: all of them.
bool IsCallWaiting(const Component& owner, std::string_view name);

// How a routine looks from the inside.
class CoroutinePromise final : public Task {
public:
  CoroutinePromise();
  Coroutine get_return_object() { return Coroutine(std::coroutine_handle<CoroutinePromise>::from_promise(*this)); }
  std::suspend_always initial_suspend() noexcept { return {}; }
  std::suspend_always final_suspend() noexcept { return {}; }
  void return_void() {}
  void unhandled_exception();

  // Every wait begins here and hands the thread back to the frame.
  std::suspend_always await_transform(Wait wait);
  std::suspend_always await_transform(const CoroutineHandle& other);
  std::suspend_always await_transform(Coroutine routine);  // Runs it for the same owner.

private:
  friend class CoroutineHandle;
  bool Step() override;
  bool StepAtEndOfFrame() override;
  void Free() override;
  bool Resume();

  Wait wait = NextFrame();
  double due = 0;
  bool beganAtEndOfFrame = false;
};

}  // namespace Engine
