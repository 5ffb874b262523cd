#pragma once

#include <string>

#include "engine/draw/renderer.h"
#include "engine/draw/text.h"

namespace Engine {

// A text that stands among the things of the world: the damage above a unit, the name on a map's pin.
class WorldText : public Renderer {
public:
  std::string Value;
  Ref<const Engine::Font> Font;
  float Size = 0.4f;  // Of its letters, in units.
  ::Color Color;
  AlignX HorizontalAlign = AlignX::Center;
  AlignY VerticalAlign = AlignY::Middle;
  float LineSpacing = 1;
  float Width = 0;  // Where lines break; 0 breaks them only where the text does.
  bool HasTags = true;

  Vector2 TextSize() const;
  Rect WorldBounds() const override;
  void Draw(Painter& painter, const Camera& camera) override;
  void MarkDirty() { isNew = true; }  // Its letters are gone.

  FIELDS(Value, Font, Size, Color, HorizontalAlign, VerticalAlign, LineSpacing, Width, HasTags, Layer, Order)

private:
  const Text& UpdateText() const;
  mutable Text text;
  mutable bool isNew = true;
  Mesh mesh;
  float drawnScale = 0;
};

}  // namespace Engine
