#pragma once

#include <string>

#include "engine/draw/renderer.h"
#include "engine/draw/text.h"

namespace Engine {

// Text in the world, for example the damage above a unit or the name on a map pin.
class WorldText : public Renderer {
public:
  std::string Value;
  Ref<const Engine::Font> Font;
  float Size = 0.4f;  // The font size, in world units.
  ::Color Color;
  AlignX HorizontalAlign = AlignX::Center;
  AlignY VerticalAlign = AlignY::Middle;
  float LineSpacing = 1;
  float Width = 0;  // The maximum width of a line. 0 to break lines only at line feeds.
  bool HasTags = true;

  Vector2 TextSize() const;
  Rect WorldBounds() const override;
  void Draw(Painter& painter, const Camera& camera) override;
  void MarkDirty() { isDirty = true; }  // Forces the mesh to be rebuilt. Call this after GlyphCache::ClearCache.

  FIELDS(Value, Font, Size, Color, HorizontalAlign, VerticalAlign, LineSpacing, Width, HasTags, Layer, Order)

private:
  const Text& UpdateText() const;
  mutable Text text;
  mutable bool isDirty = true;
  Mesh mesh;
  float drawnScale = 0;
};

}  // namespace Engine
