#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "base/fields.h"
#include "engine/core/component.h"
#include "engine/core/curve.h"

namespace Lib {

namespace Vis {

// A curve defined in a template, for example to control the camera's zoom.
class AnimCurve final : public Engine::Component {
public:
  Engine::Curve Curve;
  FIELDS(Curve)

  float MinValue() const;  // Considers only the keys, not the curve between them.
  float MaxValue() const;
  // Both functions change the values of the keys, but not their slopes.
  void ShiftValues(float distance);
  void MultiplyValues(float factor);
};

}  // namespace Vis

// Animates a value along a curve in game time. Call Start once, then call Update every frame.
class SimpleCurveAnimation {
public:
  SimpleCurveAnimation() = default;
  explicit SimpleCurveAnimation(Engine::Curve curve, bool looped = false, std::function<void()> finishAction = {})
      : FinishAction(std::move(finishAction)), Looped(looped), curve(std::move(curve)) {}

  // Called whenever the animation reaches the end of the curve.
  std::function<void()> FinishAction;
  bool Looped = false;

  void Start();
  void Update();
  float Value() const { return value; }  // The value as of the last Update. Initially 0.
  bool IsRunning() const { return isRunning; }

private:
  Engine::Curve curve;
  double startTime = 0;
  float value = 0;
  bool isRunning = false;
};

// Interpolates linearly between key frames. This example goes from 1 to 1.3 in 0.2 seconds:
//   SimpleFloatAnimation({{0, 1}, {0.2f, 1.3f}})
class SimpleFloatAnimation : public SimpleCurveAnimation {
public:
  SimpleFloatAnimation() = default;
  explicit SimpleFloatAnimation(const std::vector<std::pair<float /*time*/, float>>& keyFrames, bool looped = false,
                                std::function<void()> finishAction = {});
};

}  // namespace Lib
