#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "base/fields.h"
#include "engine/core/component.h"
#include "engine/core/curve.h"

namespace Lib {

namespace Vis {

// A curve from a template: how a camera zooms, how a coin jumps.
class AnimCurve final : public Engine::Component {
public:
  Engine::Curve Curve;
  FIELDS(Curve)

  float MinValue() const;  // Of its keys.
  float MaxValue() const;
  void ShiftValues(float by);  // Both leave the slopes at the keys alone.
  void MultiplyValues(float by);
};

}  // namespace Vis

// Follows a curve through game time. Its owner starts it, and calls Update every frame.
class SimpleCurveAnimation {
public:
  SimpleCurveAnimation() = default;
  explicit SimpleCurveAnimation(Engine::Curve curve, bool looped = false, std::function<void()> finishAction = {})
      : FinishAction(std::move(finishAction)), Looped(looped), curve(std::move(curve)) {}

  std::function<void()> FinishAction;  // A looped one calls it after every round.
  bool Looped = false;

  void Start();
  void Update();
  float Value() const { return value; }  // The last one, 0 before the first Update.
  bool IsRunning() const { return running; }

private:
  Engine::Curve curve;
  double startTime = 0;
  float value = 0;
  bool running = false;
};

// Straight from value to value: SimpleFloatAnimation({{0, 1}, {0.2f, 1.3f}}).
class SimpleFloatAnimation : public SimpleCurveAnimation {
public:
  SimpleFloatAnimation() = default;
  explicit SimpleFloatAnimation(const std::vector<std::pair<float /*time*/, float>>& keyFrames, bool looped = false,
                                std::function<void()> finishAction = {});
};

}  // namespace Lib
