#pragma once

#include "base/color.h"
#include "base/fields.h"
#include "engine/core/reference.h"
#include "engine/draw/texture.h"

namespace Kelvar {

// Colours and sprites that several toggles can share. Each preset is defined in a file of its own:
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
