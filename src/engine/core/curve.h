#pragma once

#include <limits>
#include <vector>

#include "base/fields.h"

namespace Engine {

// A value that changes over time. It is constant before the first key and after the last one. In files, a curve is a
// list of keys, each with a time and a value:
//
//   [[0, 1], [0.5, 3], [1, 2, "linear"], [2, 5, "step"]]
//
// By default, the curve is smooth and never overshoots the neighbouring keys. "linear" and "step" determine how the
// curve reaches that key. Instead of a word, two numbers can specify the slopes before and after the key. Boolean
// values always change at the keys.
class Curve {
public:
  static constexpr float Step = std::numeric_limits<float>::infinity();
  struct Key {
    float Time = 0;
    float Value = 0;
    // Slope before the key. If this or the previous key's OutSlope is Step, the value jumps at this key.
    float InSlope = 0;
    float OutSlope = 0;  // Slope after the key.
  };
  std::vector<Key> Keys;  // Sorted by time.

  float At(float time) const;
  // Returns the value of the last key at or before this time, for values that can't be interpolated.
  float StepValueAt(float time) const;
  float Length() const { return Keys.empty() ? 0 : Keys.back().Time; }
  static Curve Linear(float from, float to, float seconds);
};

}  // namespace Engine

template <>
const ValueType& TypeOf<Engine::Curve>();
