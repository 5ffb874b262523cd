#include "figure/figure.h"

#include <cmath>

namespace App::Vis {

using Engine::Painter;

namespace {

// Where a part is drawn: as in the template, or as its own renderer has it now.
struct PartArea {
  const Engine::Matrix* At;
  Rect Area;
};

PartArea PlaceOf(const Figure::Part& part) {
  if (part.Own) return {&part.Own->Owner()->World(), part.Own->LocalBounds()};
  return {&part.Joint->World(), {part.At.x - part.Size.x / 2, part.At.y - part.Size.y / 2, part.Size.x, part.Size.y}};
}

bool IsShown(const Figure::Part& part) { return !part.Own || (part.Own->IsEnabledInScene() && part.Own->Sprite); }

}  // namespace

void Figure::Created() {
  for (const Part& part : Parts) {
    if (part.Own) part.Own->IsDrawnByParent = true;
    if (!Sprite) Sprite = part.Sprite;  // Other code reads `Sprite` to find out whether there is anything to draw.
  }
}

Rect Figure::WorldBounds() const {
  Vector2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};
  for (const Part& part : Parts) {
    if (!IsShown(part)) continue;
    auto [at, area] = PlaceOf(part);
    Vector2 middle = at->Apply(Vector3(area.Center())).xy(), right = at->xAxis * (area.width / 2),
            up = at->yAxis * (area.height / 2);
    Vector2 half{std::abs(right.x) + std::abs(up.x), std::abs(right.y) + std::abs(up.y)};
    low = {std::min(low.x, middle.x - half.x), std::min(low.y, middle.y - half.y)};
    high = {std::max(high.x, middle.x + half.x), std::max(high.y, middle.y + half.y)};
  }
  return low.x > high.x ? Rect() : Rect::Between(low, high);
}

void Figure::DrawTinted(Painter& painter, ::Color color) const {
  // Draw the outlines first. Then draw the sprites with a small offset away from the light, so that the highlight is
  // visible on one side. The light comes from the same direction for both sides of the battle.
  static std::vector<Painter::SpriteInstance> pieces;
  pieces.clear();
  for (const Part& part : Parts) {
    if (!part.Edge) continue;
    auto [at, area] = PlaceOf(part);
    pieces.push_back({part.Edge.Get(), area, at, {}, Light * color});
  }
  Vector2 shift = Vector2{-0.027f, -0.021f} * std::abs(Owner()->World().yAxis.y);
  for (const Part& part : Parts) {
    if (!IsShown(part)) continue;
    auto [at, area] = PlaceOf(part);
    if (part.Own) pieces.push_back({part.Own->Sprite.Get(), area, at, shift, part.Own->Color});
    else pieces.push_back({part.Sprite.Get(), area, at, shift, color});
  }
  painter.Draw(pieces, Material, color.a < 1);
}

}  // namespace App::Vis
