#include "engine/draw/sprite_renderer.h"

#include <algorithm>
#include <cmath>

#include "engine/draw/stage.h"

namespace Engine {
namespace {

Rect Around(const Matrix& world, Rect local) {
  Vector2 centre = world.Apply(local.Center()).xy();
  Vector2 right = world.xAxis * (local.width / 2), up = world.yAxis * (local.height / 2);
  Vector2 half{std::abs(right.x) + std::abs(up.x), std::abs(right.y) + std::abs(up.y)};
  return Rect::Between(centre - half, centre + half);
}

}  // namespace

Material& SpriteRenderer::OwnMaterial() {
  if (!own || Material != own.get()) {
    own = Material ? Material->Copy() : std::make_unique<Engine::Material>();
    Material = own.get();
  }
  return *own;
}

Rect SpriteRenderer::LocalBounds() const {
  if (!Sprite) return {};
  if (Size == Vector2()) return Sprite->Bounds();
  return {-Sprite->Pivot.x * Size.x, -Sprite->Pivot.y * Size.y, Size.x, Size.y};
}

Rect SpriteRenderer::WorldBounds() const { return Around(Owner()->World(), LocalBounds()); }

void SpriteRenderer::Draw(Painter& painter, const Camera&) {
  if (!Sprite || Color.a <= 0) return;
  if (Size == Vector2() || Sprite->Border == Rect()) {
    painter.Draw(*Sprite, LocalBounds(), Owner()->World(), Color, Material);
  } else {
    painter.DrawSliced(*Sprite, LocalBounds(), Owner()->World(), Color, Material);
  }
}

bool SpriteMask::Covers(const Renderer& renderer) const {
  if (!HasRange) return true;
  auto key = [](SortingLayer layer, int order) { return std::pair(layer, order); };
  auto its = key(renderer.Layer, renderer.Order);
  return key(BackLayer, BackOrder) <= its && its <= key(FrontLayer, FrontOrder);
}

void SpriteMask::Draw(Painter& painter) const {
  if (Sprite) painter.Draw(*Sprite, Sprite->Bounds(), Owner()->World());
}

void SpriteMask::Enabled() { Stage::Masks().push_back(this); }
void SpriteMask::Disabled() { std::erase(Stage::Masks(), this); }

}  // namespace Engine
