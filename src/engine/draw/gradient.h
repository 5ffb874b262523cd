#pragma once

#include <utility>
#include <vector>

#include "base/color.h"
#include "base/fields.h"

namespace Engine {

// Interpolates between colours at positions from 0 to 1. In JSON files, it is either a single colour or a list of
// [position, colour] pairs.
class Gradient {
public:
  std::vector<std::pair<float, Color>> Keys;

  Color At(float position) const;  // Returns white if there are no keys.
};

}  // namespace Engine

template <>
const ValueType& TypeOf<Engine::Gradient>();
