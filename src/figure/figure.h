#pragma once

#include <optional>
#include <vector>

#include "engine/core/object.h"
#include "engine/draw/sprite_renderer.h"

namespace App::Vis {

// Draws a body: the sprites attached to its animated joints. They are sorted as a single object, so another body never
// appears between an arm and the sword it holds. The generated JSON templates list the parts from back to front.
//
// A colour brighter than white, such as {2, 2, 2}, makes the figure flash white, regardless of its tint.
class Figure final : public Engine::SpriteRenderer {
public:
  struct Part {
    Ref<Engine::Object> Joint;
    Ref<const Engine::Sprite> Sprite;
    Vector2 At, Size;                // `At` is the centre of the sprite, relative to the joint.
    Ref<const Engine::Sprite> Edge;  // The outline. Drawn behind all parts.
    // A separate renderer for a part that can change, such as clothes or skin. Used instead of Joint, Sprite, At and
    // Size.
    Ref<Engine::SpriteRenderer> Own;
    FIELDS(Joint, Sprite, At, Size, Edge, Own)
  };
  std::vector<Part> Parts;
  FIELDS_WITH_BASE(SpriteRenderer, Parts)

  // The colour of the whole outline, regardless of the figure's tint. Values above 1 also brighten the dark part of the
  // outline. If unset, the outline is dark with a highlight.
  std::optional<::Color> OutlineColor;

  // The highlight colour for outlines without an OutlineColor. Set by the battlefield, preferably to a pale colour.
  static inline ::Color Light = ::Color::FromHex(0xffe79aff);

  Rect WorldBounds() const override;
  void DrawTinted(Engine::Painter& painter, ::Color color) const override;
  void Created() override;
};

}  // namespace App::Vis
