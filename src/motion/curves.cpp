#include "motion/curves.h"

#include <algorithm>
#include <limits>

#include "engine/core/frame_time.h"

namespace Lib {

namespace Vis {

float AnimCurve::MinValue() const {
  float least = std::numeric_limits<float>::max();
  for (const Engine::Curve::Key& key : Curve.Keys) least = std::min(least, key.Value);
  return least;
}

float AnimCurve::MaxValue() const {
  float most = std::numeric_limits<float>::lowest();
  for (const Engine::Curve::Key& key : Curve.Keys) most = std::max(most, key.Value);
  return most;
}

void AnimCurve::ShiftValues(float by) {
  for (Engine::Curve::Key& key : Curve.Keys) key.Value += by;
}

void AnimCurve::MultiplyValues(float by) {
  for (Engine::Curve::Key& key : Curve.Keys) key.Value *= by;
}

}  // namespace Vis

void SimpleCurveAnimation::Start() {
  startTime = Engine::Time.Now;
  running = true;
}

void SimpleCurveAnimation::Update() {
  if (!running) return;
  auto elapsed = float(Engine::Time.Now - startTime);
  value = curve.At(elapsed);
  if (elapsed < curve.Length()) return;
  running = false;
  if (FinishAction) FinishAction();
  if (Looped) Start();
}

SimpleFloatAnimation::SimpleFloatAnimation(const std::vector<std::pair<float, float>>& keyFrames, bool looped,
                                           std::function<void()> finishAction)
    : SimpleCurveAnimation(
          [&] {
            Engine::Curve curve;
            for (auto [time, value] : keyFrames) {
              if (!curve.Keys.empty()) {
                Engine::Curve::Key& before = curve.Keys.back();
                before.OutSlope = (value - before.Value) / (time - before.Time);
              }
              curve.Keys.push_back({time, value, curve.Keys.empty() ? 0 : curve.Keys.back().OutSlope, 0});
            }
            return curve;
          }(),
          looped, std::move(finishAction)) {}

}  // namespace Lib
