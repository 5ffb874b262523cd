#pragma once

#include <functional>

#include "base/color.h"
#include "engine/core/object.h"
#include "engine/core/task.h"

namespace Engine {

enum class Ease { Linear, OutQuad, OutCubic, InOutCubic, OutBack };
ENUM_NAMES(Ease, Linear, OutQuad, OutCubic, InOutCubic, OutBack)
float ApplyEase(Ease ease, float t);

// A value on its way from one to another. It reports once a frame, the end value last, and then calls Completed.
//   MoveTo(card, place, 0.3f)->With(Ease::OutBack).Then([...] { ... });
class Tween final : public Task {
public:
  using ProgressCallback = std::function<void(float t)>;  // From 0 to 1 and, with OutBack, beyond.
  Tween(const Tracked* target, float seconds, ProgressCallback report);

  Tween& With(Ease to) {
    ease = to;
    return *this;
  }
  Tween& Delay(float seconds) {
    delay = seconds;
    return *this;
  }
  Tween& Unscaled() {
    isUnscaled = true;
    return *this;
  }  // Goes on while game time stands.
  Tween& Then(std::function<void()> call) {
    Completed = std::move(call);
    return *this;
  }
  void Stop();  // Where it is, without Completed.

  std::function<void()> Completed;  // Others may call it, to finish what waits for it early.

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

// It ends silently with its target, an object or a component. None as target lasts until it is done.
Ref<Tween> Animate(const Tracked* target, float seconds, Tween::ProgressCallback report);
template <class Value>
Ref<Tween> Animate(const Tracked* target, Value from, Value to, float seconds, std::function<void(Value)> set) {
  return Animate(target, seconds, [=](float t) { set(t == 1 ? to : Lerp(from, to, t)); });
}
Ref<Tween> MoveTo(Ref<Object> object, Vector3 localPosition, float seconds);
Ref<Tween> RotateTo(Ref<Object> object, float localRotation, float seconds);
Ref<Tween> ScaleTo(Ref<Object> object, Vector3 localScale, float seconds);
void StopTweens(const Tracked& target);

}  // namespace Engine
