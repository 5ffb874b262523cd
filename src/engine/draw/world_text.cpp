#include "engine/draw/world_text.h"

#include <algorithm>

#include "engine/draw/camera.h"

namespace Engine {

const Text& WorldText::LaidOut() const {
  ::Color solid{Color.r, Color.g, Color.b, 1};  // So that fading makes no new letters.
  isNew |= text.Set(Value, {Font, Size, solid, Across, Along, LineSpacing, HasTags, Width});
  return text;
}

Vector2 WorldText::TextSize() const { return LaidOut().Size(); }

Rect WorldText::WorldBounds() const {
  Vector2 size = TextSize();
  float reach = std::max(size.x, size.y) * std::max(Owner()->World().xAxis.Length(), Owner()->World().yAxis.Length());
  Vector2 at = Owner()->Position().xy();
  return {at.x - reach, at.y - reach, 2 * reach, 2 * reach};
}

void WorldText::Draw(Painter& painter, const Camera& camera) {
  const Matrix& world = Owner()->World();
  float wanted = camera.PixelsPerUnit(world.origin.z) * std::max(world.xAxis.Length(), world.yAxis.Length());
  // Letters are drawn anew only when they have become a fifth larger or smaller.
  bool isSharp = drawnSharpness > 0 && wanted < drawnSharpness * 1.05f && wanted > drawnSharpness * 0.8f;
  const Text& laidOut = LaidOut();
  if (isNew || !isSharp) {
    if (!isSharp) drawnSharpness = wanted;
    mesh.Clear();
    laidOut.AddTo(mesh, {}, drawnSharpness);
    isNew = false;
  }
  painter.Draw(mesh, world, {1, 1, 1, Color.a});
}

}  // namespace Engine
