/*
 * Changes values over time with tasks in the current World's list. A step adds the frame's time,
 * converts the total to a progress from 0 to 1, eases it and passes it to the callback. MoveTo,
 * RotateTo and ScaleTo build on Animate, which starts the tween before returning it, so With,
 * Delay and the like adjust a tween that has already been started.
 */
#include "engine/core/tween.h"

#include <algorithm>

#include "engine/core/frame_time.h"
#include "engine/core/world.h"
#include "engine/system/log.h"

namespace Engine {

float ApplyEase(Ease ease, float t) {
  float remaining = 1 - t;
  switch (ease) {
    case Ease::Linear: return t;
    case Ease::OutQuad: return 1 - remaining * remaining;
    case Ease::OutCubic: return 1 - remaining * remaining * remaining;
    case Ease::InOutCubic: return t < 0.5f ? 4 * t * t * t : 1 - 4 * remaining * remaining * remaining;
    // The bracket is negative once `remaining` is below about 0.63, which lifts the result above
    // 1. For t = 0.5 it is about -0.35, giving 1 + 0.25 * 0.35, or about 1.09.
    case Ease::OutBack: {
      constexpr float overshoot = 1.70158f;
      return 1 - remaining * remaining * ((overshoot + 1) * remaining - overshoot);
    }
  }
  return t;
}

Tween::Tween(const Tracked* target, float seconds, ProgressCallback onProgress)
    : target(target), seconds(seconds), onProgress(std::move(onProgress)) {}

void Tween::Stop() { World::Current().Tasks.End(*this); }

bool Tween::Step() {
  if (target.IsSet() && target.IsOver()) return true;  // The target has been destroyed.
  elapsed += isUnscaled ? Time.UnscaledStep : Time.Step;
  if (elapsed < delay) return false;
  // With a delay of 0.2, a duration of 0.5 and 0.45 elapsed, t is 0.5. A duration of 0 goes
  // straight to the end instead of dividing by zero.
  float t = seconds > 0 ? std::min(1.f, (elapsed - delay) / seconds) : 1;
  // Ends with exactly 1, regardless of rounding errors in the easing function.
  RunGuarded("a tween", [&] { onProgress(t < 1 ? ApplyEase(ease, t) : 1); });
  if (t < 1) return false;
  // Copied, because `Completed` may be replaced or called from elsewhere while it runs.
  if (auto callback = Completed) RunGuarded("the end of a tween", callback);
  return true;
}

Ref<Tween> Animate(const Tracked* target, float seconds, Tween::ProgressCallback onProgress) {
  auto* tween = new Tween(target, seconds, std::move(onProgress));
  World::Current().Tasks.Start(*tween, nullptr);
  return tween;
}

Ref<Tween> MoveTo(Ref<Object> object, Vector3 localPosition, float seconds) {
  // The start is read now, not when a delay ends. Passing the object as the target ends the tween
  // if the object is destroyed.
  return Animate<Vector3>(object.Get(), object->LocalPosition(), localPosition, seconds,
                          [object](Vector3 position) { object->SetLocalPosition(position); });
}

Ref<Tween> RotateTo(Ref<Object> object, float localRotation, float seconds) {
  return Animate<float>(object.Get(), object->LocalRotation(), localRotation, seconds,
                        [object](float rotation) { object->SetLocalRotation(rotation); });
}

Ref<Tween> ScaleTo(Ref<Object> object, Vector3 localScale, float seconds) {
  return Animate<Vector3>(object.Get(), object->LocalScale(), localScale, seconds,
                          [object](Vector3 scale) { object->SetLocalScale(scale); });
}

void StopTweens(const Tracked& target) {
  LifetimeToken targetToken(&target);
  World::Current().Tasks.EndWhere([&](Task& task) {
    // Other kinds of tasks give null here and are left alone.
    auto* tween = dynamic_cast<Tween*>(&task);
    return tween && tween->target == targetToken;
  });
}

}  // namespace Engine
