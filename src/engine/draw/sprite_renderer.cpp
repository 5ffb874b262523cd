/*
 * Draws sprites, stretched or bent if wanted, and the masks that hide other renderers. Draw skips
 * fully transparent sprites and hands the rest to DrawTinted, which picks a plain image, nine
 * slices or bent strips and gets its rectangle from LocalBounds. A mask calls DrawTinted directly,
 * so the renderer's own colour has no effect on the mask's shape.
 */
#include "engine/draw/sprite_renderer.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "engine/draw/scene_renderer.h"

namespace Engine {
namespace {

Rect TransformedBounds(const Matrix& world, Rect local) {
  Vector2 centre = world.Apply(local.Center()).xy();
  Vector2 right = world.xAxis * (local.width / 2), up = world.yAxis * (local.height / 2);
  // The absolute values give the extent of the turned rectangle along each world axis. A 4 x 2
  // rectangle turned by 90 degrees has right = (0, 2) and up = (-1, 0), so halfSize is (1, 2).
  Vector2 halfSize{std::abs(right.x) + std::abs(up.x), std::abs(right.y) + std::abs(up.y)};
  return Rect::Between(centre - halfSize, centre + halfSize);
}

}  // namespace

Material& SpriteRenderer::OwnMaterial() {
  // Other renderers may share the material, so copy it. Copy it again if another one has been assigned since.
  if (!ownMaterial || Material != ownMaterial.get()) {
    ownMaterial = Material ? Material->Copy() : std::make_unique<Engine::Material>();
    Material = ownMaterial.get();
  }
  return *ownMaterial;
}

Rect SpriteRenderer::LocalBounds() const {
  if (!Sprite) return {};
  if (Size == Vector2()) return Sprite->Bounds();
  // Pivot is a fraction of Size: with a Pivot of (0.5, 0) and a Size of (4, 2), x runs from -2 to
  // 2 and y from 0 to 2.
  return {-Sprite->Pivot.x * Size.x, -Sprite->Pivot.y * Size.y, Size.x, Size.y};
}

Rect SpriteRenderer::WorldBounds() const { return TransformedBounds(Owner()->World(), LocalBounds()); }

void SpriteRenderer::Draw(Painter& painter, const Camera&) {
  if (Color.a > 0) DrawTinted(painter, Color);
}

void SpriteRenderer::DrawTinted(Painter& painter, ::Color color) const {
  if (!Sprite) return;
  if (Bend != 0) {
    DrawBent(painter, color);
  } else if (Size == Vector2() || Sprite->Border == Rect()) {
    painter.Draw(*Sprite, LocalBounds(), Owner()->World(), color, Material);
  } else {
    painter.DrawNineSlice(*Sprite, LocalBounds(), Owner()->World(), color, Material);
  }
}

// Draws the sprite in several strips. The higher the strip, the further it is shifted sideways.
void SpriteRenderer::DrawBent(Painter& painter, ::Color color) const {
  constexpr size_t rowCount = 7;
  const Texture* texture = Sprite->Texture.Get();
  if (!texture) return;
  Rect bounds = LocalBounds();
  Vector2 uvMin = texture->ToUv(Sprite->Area.Min()), uvMax = texture->ToUv(Sprite->Area.Max());
  Vertex vertices[2 * rowCount];
  uint32_t triangles[6 * (rowCount - 1)];
  for (uint32_t row = 0; row < rowCount; ++row) {
    float heightFraction = float(row) / (rowCount - 1);
    // The square keeps the lower part nearly upright. With a Bend of 0.5 and a height of 2, the
    // middle row moves by 0.25 and the top row by 1.
    float x = bounds.x + Bend * heightFraction * heightFraction * bounds.height;
    float y = bounds.y + heightFraction * bounds.height;
    float v = Lerp(uvMax.y, uvMin.y, heightFraction);
    vertices[2 * row] = {{x, y}, {uvMin.x, v}, {}};
    vertices[2 * row + 1] = {{x + bounds.width, y}, {uvMax.x, v}, {}};
    // The last row has no strip above it, and its indices would be written past the end of
    // `triangles`.
    if (row + 1 == rowCount) break;
    uint32_t firstVertex = 2 * row;
    uint32_t indices[] = {firstVertex, firstVertex + 1, firstVertex + 3, firstVertex, firstVertex + 3, firstVertex + 2};
    std::copy(std::begin(indices), std::end(indices), triangles + 6 * row);
  }
  Mesh::Part part{
      0, 0, texture->Page, texture->Surface, Material, {uvMin.x, uvMin.y, uvMax.x - uvMin.x, uvMax.y - uvMin.y}};
  painter.Draw(part, vertices, triangles, Owner()->World(), color);
}

bool SpriteMask::AppliesTo(const Renderer& renderer) const {
  if (!HasRange) return true;
  auto sortKey = [](SortingLayer layer, int order) { return std::pair(layer, order); };
  auto rendererKey = sortKey(renderer.Layer, renderer.Order);
  // Pairs compare the layer first, so an order only matters within its own boundary layer. If the
  // back key is greater than the front key, the mask applies to nothing.
  return sortKey(BackLayer, BackOrder) <= rendererKey && rendererKey <= sortKey(FrontLayer, FrontOrder);
}

void SpriteMask::Draw(Painter& painter) const {
  auto spriteRenderer = Get<SpriteRenderer>();
  // The renderer may stretch or bend the sprite, and the mask needs the same shape.
  if (spriteRenderer && spriteRenderer->Sprite == Sprite) spriteRenderer->DrawTinted(painter, {});
  else if (Sprite) painter.Draw(*Sprite, Sprite->Bounds(), Owner()->World());
}

void SpriteMask::Enabled() { SceneRenderer::Masks().push_back(this); }
void SpriteMask::Disabled() { std::erase(SceneRenderer::Masks(), this); }

}  // namespace Engine
