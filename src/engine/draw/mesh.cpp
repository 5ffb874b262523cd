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
    // The effect of a spatial material depends on Part::Area, so each image needs its own part.
    bool isSpatial = material && material->EffectKind() == Material::Kind::Spatial;
    bool hasSameSettings = last.Page == texture.Page && last.Surface == texture.Surface && last.Material == material;
    if (hasSameSettings && !isSpatial) return last;
  }
  auto vertex = uint32_t(Vertices.size()), index = uint32_t(Triangles.size());
  Parts.push_back({vertex, index, texture.Page, texture.Surface, material, area});
  return Parts.back();
}

void Mesh::Add(std::span<const Vertex> vertices, std::span<const uint16_t> triangles, const Texture& texture,
               MaterialRef material) {
  Vector2 uvMin = texture.ToUv({0, 0}), uvMax = texture.ToUv({float(texture.Width), float(texture.Height)});
  PartFor(texture, material, {uvMin.x, uvMin.y, uvMax.x - uvMin.x, uvMax.y - uvMin.y});
  auto firstVertex = uint32_t(Vertices.size());
  Vertices.insert(Vertices.end(), vertices.begin(), vertices.end());
  for (uint16_t index : triangles) Triangles.push_back(firstVertex + index);
}

void Mesh::AddImage(Rect bounds, const Texture& texture, Rect area, Color color, MaterialRef material) {
  Vector2 uvMin = texture.ToUv({area.x, area.y}), uvMax = texture.ToUv({area.x + area.width, area.y + area.height});
  PartFor(texture, material, {uvMin.x, uvMin.y, uvMax.x - uvMin.x, uvMax.y - uvMin.y});
  auto firstVertex = uint32_t(Vertices.size());
  float right = bounds.x + bounds.width, top = bounds.y + bounds.height;
  Vertices.push_back({{bounds.x, bounds.y}, {uvMin.x, uvMax.y}, color});
  Vertices.push_back({{right, bounds.y}, uvMax, color});
  Vertices.push_back({{right, top}, {uvMax.x, uvMin.y}, color});
  Vertices.push_back({{bounds.x, top}, uvMin, color});
  for (uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) Triangles.push_back(firstVertex + corner);
}

void Mesh::AddSprite(Rect bounds, const Sprite& sprite, Color color, MaterialRef material) {
  if (sprite.Texture) AddImage(bounds, *sprite.Texture, sprite.Area, color, material);
}

void Mesh::AddNineSlice(Rect bounds, const Sprite& sprite, float scale, Color color, MaterialRef material) {
  if (!sprite.Texture) return;
  const Rect& border = sprite.Border;  // The border widths: x is left, y is bottom, width is right, height is top.
  // If the border doesn't fit into `bounds`, it is scaled down.
  float maxScaleX = std::min(scale, bounds.width / std::max(1.f, border.x + border.width));
  float maxScaleY = std::min(scale, bounds.height / std::max(1.f, border.y + border.height));
  float borderScale = std::min(maxScaleX, maxScaleY);
  float x[] = {bounds.x, bounds.x + border.x * borderScale, bounds.x + bounds.width - border.width * borderScale,
               bounds.x + bounds.width};
  float y[] = {bounds.y, bounds.y + border.y * borderScale, bounds.y + bounds.height - border.height * borderScale,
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
