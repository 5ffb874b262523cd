/*
 * Finds the extreme values of a curve's keys, shifts or scales them, and plays curves over time.
 * Start stores the current time, and Update samples the curve at the time since then instead of
 * summing frame times. LinearCurve turns pairs of time and value into the keys that
 * SimpleFloatAnimation plays.
 */
#include "motion/curves.h"

#include <algorithm>
#include <limits>

#include "engine/core/frame_time.h"

namespace Lib {

namespace Vis {

// Without keys, this returns the largest float and MaxValue the lowest one, so the minimum is then
// above the maximum.
float AnimCurve::MinValue() const {
  float lowest = std::numeric_limits<float>::max();
  for (const Engine::Curve::Key& key : Curve.Keys) lowest = std::min(lowest, key.Value);
  return lowest;
}

float AnimCurve::MaxValue() const {
  float highest = std::numeric_limits<float>::lowest();
  for (const Engine::Curve::Key& key : Curve.Keys) highest = std::max(highest, key.Value);
  return highest;
}

void AnimCurve::ShiftValues(float distance) {
  for (Engine::Curve::Key& key : Curve.Keys) key.Value += distance;
}

void AnimCurve::MultiplyValues(float factor) {
  for (Engine::Curve::Key& key : Curve.Keys) key.Value *= factor;
}

}  // namespace Vis

void SimpleCurveAnimation::Start() {
  startTime = Engine::Time.Now;
  isRunning = true;
}

void SimpleCurveAnimation::Update() {
  if (!isRunning) return;
  auto elapsed = float(Engine::Time.Now - startTime);
  value = curve.At(elapsed);
  if (elapsed < curve.Length()) return;
  // Cleared before the action runs, so that the action can call Start. Looped is read after the
  // action, which can therefore still end the loop.
  isRunning = false;
  if (FinishAction) FinishAction();
  if (Looped) Start();
}

static Engine::Curve LinearCurve(const std::vector<std::pair<float, float>>& keyFrames) {
  Engine::Curve curve;
  for (auto [time, value] : keyFrames) {
    float slope = 0;
    if (!curve.Keys.empty()) {
      // The segment between two keys is straight if it has this slope at both ends.
      Engine::Curve::Key& previous = curve.Keys.back();
      // Successive keys need different times, because the difference is the divisor. The keys {0,
      // 1} and {0.2, 1.3} get the slope 0.3 / 0.2 = 1.5.
      slope = previous.OutSlope = (value - previous.Value) / (time - previous.Time);
    }
    curve.Keys.push_back({time, value, slope, 0});
  }
  return curve;
}

SimpleFloatAnimation::SimpleFloatAnimation(const std::vector<std::pair<float, float>>& keyFrames, bool looped,
                                           std::function<void()> finishAction)
    : SimpleCurveAnimation(LinearCurve(keyFrames), looped, std::move(finishAction)) {}

}  // namespace Lib
