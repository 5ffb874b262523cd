/*
 * Evaluates a value defined by keys over time, and converts such curves from and to JSON. Reading
 * collects the keys and a parallel list of how each one is reached, then turns that list into
 * slopes, so a finished curve holds only times, values and slopes. Evaluation finds the two keys
 * around a time and blends them; an infinite slope marks a jump. Slopes are divided by time
 * differences, so reading rejects keys whose times don't increase.
 */
#include "engine/core/curve.h"

#include <algorithm>
#include <cmath>

namespace Engine {

namespace {

float Slope(const Curve::Key& start, const Curve::Key& end) {
  return (end.Value - start.Value) / (end.Time - start.Time);
}

enum class Interpolation { Smooth, Linear, Stepped, Explicit };

// Returns the slope of a smooth curve at a key: 0 at both ends and where the curve changes direction, otherwise the
// harmonic mean of the slopes on both sides.
float SmoothSlope(const std::vector<Curve::Key>& keys, size_t i) {
  if (i == 0 || i + 1 == keys.size()) return 0;
  float slopeBefore = Slope(keys[i - 1], keys[i]), slopeAfter = Slope(keys[i], keys[i + 1]);
  // Slopes of 4 and 1 give 2 * 4 * 1 / 5 = 1.6, closer to the flatter side. Slopes of 4 and -2
  // give 0. The check also keeps the divisor from being 0.
  return slopeBefore * slopeAfter <= 0 ? 0 : 2 * slopeBefore * slopeAfter / (slopeBefore + slopeAfter);
}

// Reads the interpolation, which follows a key's time and value. Also sets the slopes if the key contains them.
Interpolation ReadInterpolation(JsonView item, Curve::Key& key) {
  JsonView interpolation = item[2];
  if (interpolation.IsAbsent()) return Interpolation::Smooth;
  if (interpolation.IsNumber()) {
    key.InSlope = interpolation.Float();
    key.OutSlope = item[3].IsAbsent() ? key.InSlope : item[3].Float();
    return Interpolation::Explicit;
  }
  std::string keyword = interpolation.Text();
  if (keyword == "linear") return Interpolation::Linear;
  if (keyword == "step") return Interpolation::Stepped;
  throw JsonError("expected \"linear\" or \"step\", found " + interpolation.Write());
}

// Computes all slopes that aren't specified in the file.
void ComputeSlopes(std::vector<Curve::Key>& keys, const std::vector<Interpolation>& interpolations) {
  for (size_t i = 0; i < keys.size(); i++) {
    if (interpolations[i] != Interpolation::Explicit) keys[i].InSlope = keys[i].OutSlope = SmoothSlope(keys, i);
  }
  for (size_t i = 1; i < keys.size(); i++) {
    // An interpolation belongs to the segment that ends at its key.
    Curve::Key &start = keys[i - 1], &end = keys[i];
    // This replaces an OutSlope that the start key specified itself. A word on the first key has
    // no effect, as no segment ends there.
    if (interpolations[i] == Interpolation::Linear) start.OutSlope = end.InSlope = Slope(start, end);
    if (interpolations[i] == Interpolation::Stepped) start.OutSlope = Curve::Step;
  }
}

class CurveType final : public ValueTypeBase<Curve> {
  void Read(void* value, JsonView json, const ReadOptions&) const override {
    // Filled separately, so that an error in the file leaves the old value unchanged.
    Curve curve;
    std::vector<Interpolation> interpolations;
    if (!json.IsList() && !json.IsNull())
      throw JsonError("expected a list of keys, found " + json.Write().substr(0, 60));
    for (auto [name, item] : json) {
      if (!item.IsList() || item.Size() < 2)
        throw JsonError("expected a key such as [time, value], found " + item.Write().substr(0, 60));
      Curve::Key key{item[0].Float(), item[1].Float()};
      if (!curve.Keys.empty() && key.Time <= curve.Keys.back().Time)
        throw JsonError("the times of the keys must increase, found " + item.Write());
      interpolations.push_back(ReadInterpolation(item, key));
      curve.Keys.push_back(key);
    }
    ComputeSlopes(curve.Keys, interpolations);
    As(value) = std::move(curve);
  }

  Json Write(const void* value, const WriteOptions&) const override {
    Json list = Json::List();
    float previousOutSlope = 0;
    for (const Curve::Key& key : As(value).Keys) {
      // Reading stores a step only as the previous key's infinite OutSlope, so the word is
      // restored from there.
      bool isStep = previousOutSlope == Curve::Step || key.InSlope == Curve::Step;
      list.Add(isStep ? Json::List({key.Time, key.Value, "step"})
                      : Json::List({key.Time, key.Value, key.InSlope, key.OutSlope}));
      previousOutSlope = key.OutSlope;
    }
    return list;
  }
};

}  // namespace

float Curve::At(float time) const {
  if (Keys.empty()) return 0;
  if (time <= Keys.front().Time) return Keys.front().Value;
  if (time >= Keys.back().Time) return Keys.back().Value;
  // The time is now strictly between the first and last key, so both neighbours exist. Exactly at
  // a key, that key is the start and t is 0.
  auto next = std::ranges::upper_bound(Keys, time, {}, &Key::Time);
  const Key& start = next[-1];
  const Key& end = *next;
  if (start.OutSlope == Step || end.InSlope == Step) return start.Value;
  float length = end.Time - start.Time;
  // Cubic Hermite interpolation.
  float t = (time - start.Time) / length, u = 1 - t;
  // Slopes are per second but t runs from 0 to 1, hence the factor length. For Linear(0, 10, 2) at
  // 0.5 s, t is 0.25 and the sum is 0 + 1.5625 + 0.9375 = 2.5.
  return u * u * (1 + 2 * t) * start.Value + t * t * (3 - 2 * t) * end.Value +
         length * t * u * (u * start.OutSlope - t * end.InSlope);
}

float Curve::StepValueAt(float time) const {
  if (Keys.empty()) return 0;
  auto next = std::ranges::upper_bound(Keys, time, {}, &Key::Time);
  return next == Keys.begin() ? next->Value : next[-1].Value;
}

Curve Curve::Linear(float from, float to, float seconds) {
  // With 0 seconds, both keys are at time 0: At returns `from` up to that time and `to` after it.
  float slope = seconds > 0 ? (to - from) / seconds : 0;
  return {{{0, from, slope, slope}, {seconds, to, slope, slope}}};
}

}  // namespace Engine

template <>
const ValueType& TypeOf<Engine::Curve>() {
  static const Engine::CurveType type;
  return type;
}
