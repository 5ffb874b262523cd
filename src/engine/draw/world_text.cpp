#include "engine/draw/world_text.h"

#include <algorithm>

#include "engine/draw/camera.h"

namespace Engine {

const Text& WorldText::UpdateText() const {
  ::Color solid{Color.r, Color.g, Color.b, 1};  // Opaque, so that fading text isn't laid out again.
  isDirty |= text.Set(Value, {Font, Size, solid, HorizontalAlign, VerticalAlign, LineSpacing, HasTags, Width});
  return text;
}

Vector2 WorldText::TextSize() const { return UpdateText().Size(); }

Rect WorldText::WorldBounds() const {
  // The text can be on any side of the position, depending on its alignment and rotation.
  Vector2 size = TextSize();
  float radius = std::max(size.x, size.y) * std::max(Owner()->World().xAxis.Length(), Owner()->World().yAxis.Length());
  Vector2 position = Owner()->Position().xy();
  return {position.x - radius, position.y - radius, 2 * radius, 2 * radius};
}

void WorldText::Draw(Painter& painter, const Camera& camera) {
  const Matrix& world = Owner()->World();
  float scale = camera.PixelsPerUnit(world.origin.z) * std::max(world.xAxis.Length(), world.yAxis.Length());
  // Rebuild the mesh only if the letters have become 5% larger or 20% smaller.
  bool isSharp = drawnScale > 0 && scale < drawnScale * 1.05f && scale > drawnScale * 0.8f;
  const Text& currentText = UpdateText();
  if (isDirty || !isSharp) {
    if (!isSharp) drawnScale = scale;
    mesh.Clear();
    currentText.AddTo(mesh, {}, drawnScale);
    isDirty = false;
  }
  painter.Draw(mesh, world, {1, 1, 1, Color.a});
}

}  // namespace Engine
