#pragma once

#include <functional>

#include "base/color.h"
#include "engine/core/object.h"
#include "engine/core/task.h"

namespace Engine {

enum class Ease { Linear, OutQuad, OutCubic, InOutCubic, OutBack };
ENUM_NAMES(Ease, Linear, OutQuad, OutCubic, InOutCubic, OutBack)
float ApplyEase(Ease ease, float t);

// Changes a value over time. Calls a callback once per frame, ending with the final value, and then calls `Completed`.
// For example:
//
//   MoveTo(card, place, 0.3f)->With(Ease::OutBack).Then([...] { ... });
class Tween final : public Task {
public:
  // `t` goes from 0 to 1. With OutBack, it temporarily exceeds 1.
  using ProgressCallback = std::function<void(float t)>;
  Tween(const Tracked* target, float seconds, ProgressCallback onProgress);

  Tween& With(Ease newEase) {
    ease = newEase;
    return *this;
  }
  Tween& Delay(float seconds) {
    delay = seconds;
    return *this;
  }
  Tween& Unscaled() {  // Uses real time, so the tween also runs while game time is stopped.
    isUnscaled = true;
    return *this;
  }
  Tween& Then(std::function<void()> callback) {
    Completed = std::move(callback);
    return *this;
  }
  void Stop();  // Ends the tween at its current value, without calling `Completed`.

  std::function<void()> Completed;  // Other code can also call this early, for example when a cut scene is skipped.

private:
  friend void StopTweens(const Tracked& target);
  bool Step() override;

  LifetimeToken target;
  float seconds;
  ProgressCallback onProgress;
  Ease ease = Ease::OutQuad;
  float delay = 0;
  float elapsed = 0;
  bool isUnscaled = false;
};

// Starts a tween. If its target (an object or component) is destroyed, the tween ends without calling `Completed`.
// Without a target, it runs to completion unless Stop is called.
Ref<Tween> Animate(const Tracked* target, float seconds, Tween::ProgressCallback onProgress);
template <class Value>
Ref<Tween> Animate(const Tracked* target, Value from, Value to, float seconds, std::function<void(Value)> set) {
  return Animate(target, seconds, [=](float t) { set(t == 1 ? to : Lerp(from, to, t)); });
}
Ref<Tween> MoveTo(Ref<Object> object, Vector3 localPosition, float seconds);
Ref<Tween> RotateTo(Ref<Object> object, float localRotation, float seconds);
Ref<Tween> ScaleTo(Ref<Object> object, Vector3 localScale, float seconds);
void StopTweens(const Tracked& target);

}  // namespace Engine
