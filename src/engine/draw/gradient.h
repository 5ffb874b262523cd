#pragma once

#include <utility>
#include <vector>

#include "base/color.h"
#include "base/fields.h"

namespace Engine {

// Colours one after the other, from 0 to 1. In files one colour, or a list of [place, colour].
class Gradient {
public:
  std::vector<std::pair<float, Color>> Keys;

  Color At(float place) const;  // White without keys.
};

}  // namespace Engine

template <>
const ValueType& TypeOf<Engine::Gradient>();
