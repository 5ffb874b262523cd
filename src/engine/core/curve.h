#pragma once

#include <limits>
#include <vector>

#include "base/fields.h"

namespace Engine {

// A value over time, through its keys and held flat before the first and after the last. In files a list of them:
//   [[0, 1], [0.5, 3], [1, 2, "linear"], [2, 5, "step"]]
// It runs smoothly from key to key and doesn't swing beyond them; "linear" and "step" tell how a key is reached. Two
// numbers there are the slopes before and after the key. What is only on or off switches at its keys, however it is
// written.
class Curve {
public:
  static constexpr float Step = std::numeric_limits<float>::infinity();
  struct Key {
    float Time = 0;
    float Value = 0;
    float InSlope = 0;  // Slopes. Step on either side jumps.
    float OutSlope = 0;
  };
  std::vector<Key> Keys;  // By time.

  float At(float time) const;
  float StepValueAt(float time) const;  // The last key's value, for what can't be anything between.
  float Length() const { return Keys.empty() ? 0 : Keys.back().Time; }
  static Curve Linear(float from, float to, float seconds);
};

}  // namespace Engine

template <>
const ValueType& TypeOf<Engine::Curve>();
