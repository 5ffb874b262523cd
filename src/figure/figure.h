#pragma once

#include <vector>

#include "engine/core/object.h"
#include "engine/draw/sprite_renderer.h"

namespace App::Vis {

// What one sees of a body: pictures on its joints, which the animation moves. They stand in the crowd as one, so that
// no neighbour gets between an arm and its sword, and are tinted and faded as one. The templates that the drawings make
// list the parts from back to front.
//
// A colour brighter than white, {2, 2, 2}, lets it flash white whatever it is tinted with.
class Figure final : public Engine::SpriteRenderer {
public:
  struct Part {
    Ref<Engine::Object> Joint;
    Ref<const Engine::Sprite> Sprite;
    Vector2 At, Size;                 // From the joint to its middle.
    Ref<const Engine::Sprite> Edge;   // Its line of ink and light, which lies behind all parts.
    Ref<Engine::SpriteRenderer> Own;  // Instead of the first four: a picture that others change, as clothes and skin.
    FIELDS(Joint, Sprite, At, Size, Edge, Own)
  };
  std::vector<Part> Parts;
  FIELDS_WITH_BASE(SpriteRenderer, Parts)

  static inline ::Color Light = ::Color::FromHex(0xffe79aff);  // On the edges of all: the place's own, best a pale one.

  Rect WorldBounds() const override;
  void DrawTinted(Engine::Painter& painter, ::Color color) const override;
  void Created() override;
};

}  // namespace App::Vis
