#include "figure/figure.h"

#include <cmath>

namespace App::Vis {

using Engine::Painter;

namespace {

// The transform and bounds used to draw a part: those of its own renderer if it has one, otherwise those from the JSON
// template.
struct PartPlacement {
  const Engine::Matrix* Transform;
  Rect Area;
};

PartPlacement PlacementOf(const Figure::Part& part) {
  if (part.Own) return {&part.Own->Owner()->World(), part.Own->LocalBounds()};
  return {&part.Joint->World(), {part.At.x - part.Size.x / 2, part.At.y - part.Size.y / 2, part.Size.x, part.Size.y}};
}

bool IsPartVisible(const Figure::Part& part) { return !part.Own || (part.Own->IsEnabledInScene() && part.Own->Sprite); }

}  // namespace

void Figure::Created() {
  for (const Part& part : Parts) {
    if (part.Own) part.Own->IsDrawnByParent = true;  // DrawTinted draws it between the other parts.
    if (!Sprite) Sprite = part.Sprite;  // Other code reads `Sprite` to find out whether there is anything to draw.
  }
}

Rect Figure::WorldBounds() const {
  Vector2 min{1e9f, 1e9f}, max{-1e9f, -1e9f};
  for (const Part& part : Parts) {
    if (!IsPartVisible(part)) continue;
    auto [transform, area] = PlacementOf(part);
    Vector2 center = transform->Apply(Vector3(area.Center())).xy();
    // The part can be rotated, so both of its axes contribute to the width and the height of its bounds.
    Vector2 right = transform->xAxis * (area.width / 2), up = transform->yAxis * (area.height / 2);
    Vector2 extent{std::abs(right.x) + std::abs(up.x), std::abs(right.y) + std::abs(up.y)};
    min = {std::min(min.x, center.x - extent.x), std::min(min.y, center.y - extent.y)};
    max = {std::max(max.x, center.x + extent.x), std::max(max.y, center.y + extent.y)};
  }
  return min.x > max.x ? Rect() : Rect::Between(min, max);
}

void Figure::DrawTinted(Painter& painter, ::Color color) const {
  // Draw the outlines first. Then draw the sprites with a small offset away from the light, so that the highlight is
  // visible on one side. The light comes from the same direction for both sides of the battle.
  ::Color edgeColor = OutlineColor ? *OutlineColor * ::Color{1, 1, 1, color.a} : Light * color;
  static std::vector<Painter::SpriteInstance> sprites;  // Static to reuse its memory.
  sprites.clear();
  for (const Part& part : Parts) {
    if (!part.Edge) continue;
    auto [transform, area] = PlacementOf(part);
    sprites.push_back({part.Edge.Get(), area, transform, {}, edgeColor});
  }
  Vector2 offsetFromLight = Vector2{-0.027f, -0.021f} * std::abs(Owner()->World().yAxis.y);
  for (const Part& part : Parts) {
    if (!IsPartVisible(part)) continue;
    auto [transform, area] = PlacementOf(part);
    if (part.Own) sprites.push_back({part.Own->Sprite.Get(), area, transform, offsetFromLight, part.Own->Color});
    else sprites.push_back({part.Sprite.Get(), area, transform, offsetFromLight, color});
  }
  // Fades the figure as a whole. Otherwise, the parts behind a translucent part would show through.
  bool isFlattened = color.a < 1;
  painter.Draw(sprites, Material, isFlattened);
}

}  // namespace App::Vis
