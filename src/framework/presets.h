#pragma once

#include "base/color.h"
#include "base/fields.h"
#include "engine/core/reference.h"
#include "engine/draw/texture.h"

namespace Kelvar {

// Colours and sprites that can be shared by several toggles. Each preset is defined in its own file:
//
//   {"kind": "ColorStylePreset", "Color": "gold"}
class ColorStylePreset : public Engine::Asset {
public:
  ::Color Color;
  FIELDS(Color)
};
class SpriteStylePreset : public Engine::Asset {
public:
  Ref<const Engine::Sprite> Sprite;
  FIELDS(Sprite)
};

}  // namespace Kelvar
