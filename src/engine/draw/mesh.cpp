#include "engine/draw/mesh.h"

#include <algorithm>

namespace Engine {

void Mesh::Clear() {
  Vertices.clear();
  Triangles.clear();
  Parts.clear();
}

Mesh::Part& Mesh::PartFor(const Texture& texture, MaterialRef material, Rect area) {
  if (!Parts.empty()) {
    Part& last = Parts.back();
    bool isSpatial = material && material->EffectKind() == Material::Kind::Spatial;
    bool isSame = last.Page == texture.Page && last.Surface == texture.Surface && last.Material == material;
    if (isSame && !isSpatial) return last;
  }
  auto vertex = uint32_t(Vertices.size()), index = uint32_t(Triangles.size());
  Parts.push_back({vertex, index, texture.Page, texture.Surface, material, area});
  return Parts.back();
}

void Mesh::Add(std::span<const Vertex> vertices, std::span<const uint16_t> triangles, const Texture& texture,
               MaterialRef material) {
  Vector2 from = texture.ToUv({0, 0}), to = texture.ToUv({float(texture.Width), float(texture.Height)});
  PartFor(texture, material, {from.x, from.y, to.x - from.x, to.y - from.y});
  auto first = uint32_t(Vertices.size());
  Vertices.insert(Vertices.end(), vertices.begin(), vertices.end());
  for (uint16_t index : triangles) Triangles.push_back(first + index);
}

void Mesh::AddImage(Rect bounds, const Texture& texture, Rect area, Color color, MaterialRef material) {
  Vector2 from = texture.ToUv({area.x, area.y}), to = texture.ToUv({area.x + area.width, area.y + area.height});
  PartFor(texture, material, {from.x, from.y, to.x - from.x, to.y - from.y});
  auto first = uint32_t(Vertices.size());
  float right = bounds.x + bounds.width, top = bounds.y + bounds.height;
  Vertices.push_back({{bounds.x, bounds.y}, {from.x, to.y}, color});
  Vertices.push_back({{right, bounds.y}, to, color});
  Vertices.push_back({{right, top}, {to.x, from.y}, color});
  Vertices.push_back({{bounds.x, top}, from, color});
  for (uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) Triangles.push_back(first + corner);
}

void Mesh::AddSprite(Rect bounds, const Sprite& sprite, Color color, MaterialRef material) {
  if (sprite.Texture) AddImage(bounds, *sprite.Texture, sprite.Area, color, material);
}

void Mesh::AddNineSlice(Rect bounds, const Sprite& sprite, float scale, Color color, MaterialRef material) {
  if (!sprite.Texture) return;
  const Rect& border = sprite.Border;  // The widths of the left, bottom, right and top border, in this order.
  // If the border doesn't fit into `bounds`, it is scaled down.
  float fitX = std::min(scale, bounds.width / std::max(1.f, border.x + border.width));
  float fitY = std::min(scale, bounds.height / std::max(1.f, border.y + border.height));
  float fit = std::min(fitX, fitY);
  float x[] = {bounds.x, bounds.x + border.x * fit, bounds.x + bounds.width - border.width * fit,
               bounds.x + bounds.width};
  float y[] = {bounds.y, bounds.y + border.y * fit, bounds.y + bounds.height - border.height * fit,
               bounds.y + bounds.height};
  const Rect& area = sprite.Area;
  float u[] = {area.x, area.x + border.x, area.x + area.width - border.width, area.x + area.width};
  float v[] = {area.y + area.height, area.y + area.height - border.y, area.y + border.height, area.y};
  for (size_t row = 0; row < 3; ++row) {
    for (size_t column = 0; column < 3; ++column) {
      Rect target{x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]};
      Rect source{u[column], v[row + 1], u[column + 1] - u[column], v[row] - v[row + 1]};
      if (target.width > 0 && target.height > 0) AddImage(target, *sprite.Texture, source, color, material);
    }
  }
}

}  // namespace Engine
