#pragma once

#include "base/fields.h"

namespace Engine {

// Anything from one value to another. In files a number, or both in a list.
struct Range {
  float Min = 0;
  float Max = 0;
  float Lerp(float part) const { return Min + (Max - Min) * part; }
};

}  // namespace Engine

template <>
const ValueType& TypeOf<Engine::Range>();
