#include "engine/draw/mesh.h"

namespace Engine {

void Mesh::Clear() {
  Vertices.clear();
  Triangles.clear();
  Parts.clear();
}

Mesh::Part& Mesh::PartFor(const Texture& texture, Look material, Rect area) {
  if (!Parts.empty()) {
    Part& last = Parts.back();
    bool isAcross = material && material->What() == Material::Kind::Across;
    if (last.Page == texture.Page && last.Surface == texture.Surface && last.Material == material && !isAcross) return last;
  }
  Parts.push_back({uint32_t(Vertices.size()), uint32_t(Triangles.size()), texture.Page, texture.Surface, material, area});
  return Parts.back();
}

void Mesh::Add(std::span<const Vertex> vertices, std::span<const uint16_t> triangles, const Texture& texture,
               Look material) {
  Vector2 from = texture.ToUv({0, 0}), to = texture.ToUv({float(texture.Width), float(texture.Height)});
  PartFor(texture, material, {from.x, from.y, to.x - from.x, to.y - from.y});
  auto first = uint32_t(Vertices.size());
  Vertices.insert(Vertices.end(), vertices.begin(), vertices.end());
  for (uint16_t index : triangles) Triangles.push_back(first + index);
}

void Mesh::AddPicture(Rect place, const Texture& texture, Rect area, Color color, Look material) {
  Vector2 from = texture.ToUv({area.x, area.y}), to = texture.ToUv({area.x + area.width, area.y + area.height});
  PartFor(texture, material, {from.x, from.y, to.x - from.x, to.y - from.y});
  auto first = uint32_t(Vertices.size());
  float right = place.x + place.width, top = place.y + place.height;
  Vertices.push_back({{place.x, place.y}, {from.x, to.y}, color});
  Vertices.push_back({{right, place.y}, to, color});
  Vertices.push_back({{right, top}, {to.x, from.y}, color});
  Vertices.push_back({{place.x, top}, from, color});
  for (uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) Triangles.push_back(first + corner);
}

void Mesh::AddSprite(Rect place, const Sprite& sprite, Color color, Look material) {
  if (sprite.Texture) AddPicture(place, *sprite.Texture, sprite.Area, color, material);
}

void Mesh::Append(const Mesh& other, const Matrix& place, Color tint) {
  auto vertex = uint32_t(Vertices.size()), index = uint32_t(Triangles.size());
  for (Part part : other.Parts) {
    part.FirstVertex += vertex;
    part.FirstIndex += index;
    Parts.push_back(std::move(part));
  }
  for (const Vertex& v : other.Vertices) {
    const Color& c = v.Color;
    Vertices.push_back({place.Apply(v.Position).xy(), v.Uv, {c.r * tint.r, c.g * tint.g, c.b * tint.b, c.a * tint.a}});
  }
  for (uint32_t i : other.Triangles) Triangles.push_back(vertex + i);
}

}  // namespace Engine
