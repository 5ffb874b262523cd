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

// Game code that runs over several frames:
//
//   Coroutine FadeIn(Ref<Image> image, float seconds) {  // No references: they may dangle after a wait.
//     for (float t = 0; image && t < seconds; t += Time.Step) {
//       image->Color.a = t / seconds;
//       co_await NextFrame();
//     }
//   }
//   Run(this, FadeIn(image, 0.15f));
//
// Free functions and member functions can be coroutines. Lambdas with captures can't, because the captures are
// destroyed together with the lambda.
//
// Don't use a braced initialiser such as {.Id = id}, or a lambda that captures by value, in an expression with
// co_await: g++ 12 destroys these objects twice. Capture by reference, or declare a local variable first. The test
// "co_await" finds violations of this rule.
class [[nodiscard]] Coroutine {
public:
  using promise_type = CoroutinePromise;
  explicit Coroutine(std::coroutine_handle<CoroutinePromise> frame) : frame(frame) {}
  Coroutine(Coroutine&& other) noexcept : frame(std::exchange(other.frame, nullptr)) {}
  Coroutine& operator=(Coroutine&& other) noexcept {
    std::swap(frame, other.frame);
    return *this;
  }
  ~Coroutine();  // Destroys the coroutine if it was never run.

private:
  friend class CoroutineHandle;
  std::coroutine_handle<CoroutinePromise> frame;
};

// Refers to a coroutine that was started. `co_await` the handle to wait until the coroutine has ended, but at least
// until the next frame. A coroutine that was stopped or couldn't start counts as ended.
class CoroutineHandle {
public:
  CoroutineHandle() = default;
  bool IsRunning() const { return bool(running); }
  void Stop();

  // Starts the coroutine and runs it until its first wait. If the owner's object is inactive, logs an error instead.
  // The coroutine is stopped when its owner is destroyed or the owner's object is deactivated.
  static CoroutineHandle Run(Ref<Component> owner, Coroutine routine);

private:
  friend class CoroutinePromise;
  Ref<CoroutinePromise> running;
};

inline CoroutineHandle Run(Ref<Component> owner, Coroutine routine) {
  return CoroutineHandle::Run(owner, std::move(routine));
}
void StopCoroutines(Component& owner);

// What a coroutine can wait for: `co_await Seconds(2)`.
class Wait {
public:
  enum class Kind { Frame, GameTime, RealTime, EndOfFrame, Condition };
  static constexpr float WarningDelay = 15;
  explicit Wait(Kind kind, float seconds = 0, std::function<bool()> condition = nullptr, const char* name = nullptr)
      : kind(kind), seconds(seconds), condition(std::move(condition)), name(name) {}

private:
  friend class CoroutinePromise;
  Kind kind;
  float seconds;
  std::function<bool()> condition;
  // Describes what the coroutine is waiting for. Logged if the wait takes too long, unless it is null.
  const char* name;
};
inline Wait NextFrame() { return Wait(Wait::Kind::Frame); }
inline Wait Seconds(float seconds) { return Wait(Wait::Kind::GameTime, seconds); }  // In game time.
inline Wait RealSeconds(float seconds) { return Wait(Wait::Kind::RealTime, seconds); }
inline Wait EndOfFrame() { return Wait(Wait::Kind::EndOfFrame); }  // After this frame has been drawn.
// Checks the condition once per frame. Pass a `description` if the condition is expected to become true soon, for
// example because it waits for an animation event. If it is still false after 15 seconds, the component and the
// description are logged.
template <class Condition>
Wait Until(Condition condition, const char* description = nullptr) {
  static_assert(std::is_trivially_destructible_v<Condition>, "capture by reference: see Coroutine");
  return Wait(Wait::Kind::Condition, Wait::WarningDelay, condition, description);
}

// Calls `call` after `seconds` of game time, but no earlier than the next frame. Destroying the owner cancels the call,
// but deactivating the owner's object doesn't. The same call can be scheduled several times. With a `name`, it can be
// looked up, or cancelled without cancelling the owner's other calls.
void CallLater(Ref<Component> owner, float seconds, std::function<void()> call, std::string_view name = {});
void CancelCalls(Component& owner, std::string_view name = {});  // Without a name, cancels all of the owner's calls.
bool IsCallWaiting(const Component& owner, std::string_view name);

// The internal state of a running coroutine. The functions with lowercase names are called by compiler-generated code.
class CoroutinePromise final : public Task {
public:
  CoroutinePromise();
  Coroutine get_return_object() { return Coroutine(std::coroutine_handle<CoroutinePromise>::from_promise(*this)); }
  std::suspend_always initial_suspend() noexcept { return {}; }
  std::suspend_always final_suspend() noexcept { return {}; }
  void return_void() {}
  void unhandled_exception();

  // Called for each co_await. The coroutine is suspended until Step or StepAtEndOfFrame resumes it.
  std::suspend_always await_transform(Wait wait);
  std::suspend_always await_transform(const CoroutineHandle& other);
  // Starts another coroutine with the same owner, and waits for it to end.
  std::suspend_always await_transform(Coroutine routine);

private:
  friend class CoroutineHandle;
  bool Step() override;
  bool StepAtEndOfFrame() override;
  void Free() override;
  bool Resume();

  Wait wait = NextFrame();
  double resumeTime = 0;
  bool beganAtEndOfFrame = false;
};

}  // namespace Engine
