#pragma once

#include "base/fields.h"

namespace Engine {

// A range of values. In JSON files, either a single number or [minimum, maximum].
struct Range {
  float Min = 0;
  float Max = 0;
  float Lerp(float part) const { return Min + (Max - Min) * part; }
};

}  // namespace Engine

template <>
const ValueType& TypeOf<Engine::Range>();
