#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/color.h"
#include "engine/draw/material.h"
#include "engine/draw/texture.h"

namespace Engine {

struct Vertex {
  Vector2 Position;
  Vector2 Uv;  // Texture coordinates, as returned by Texture::ToUv.
  ::Color Color;
};

// Images, shapes and glyphs in local coordinates. Widgets and texts build a mesh once and pass it to Painter as often
// as necessary. Later parts are drawn on top of earlier ones.
class Mesh {
public:
  using MaterialRef = Ref<const Material>;  // Null for the default material.

  void Clear();  // Removes everything, but keeps the allocated memory.

  void Add(std::span<const Vertex> vertices, std::span<const uint16_t> triangles, const Texture& texture,
           MaterialRef material = nullptr);
  // Fills `bounds` with the part of the texture that is inside `area`. `area` is in pixels, relative to the upper left
  // corner of the texture.
  void AddImage(Rect bounds, const Texture& texture, Rect area, Color color = {}, MaterialRef material = nullptr);
  void AddSprite(Rect bounds, const Sprite& sprite, Color color = {}, MaterialRef material = nullptr);
  // Stretches the sprite, but not its border: each border pixel is `scale` units wide.
  void AddNineSlice(Rect bounds, const Sprite& sprite, float scale, Color color = {}, MaterialRef material = nullptr);

  // Consecutive triangles that share a texture and a material.
  struct Part {
    uint32_t FirstVertex = 0, FirstIndex = 0;
    int Page = 0;
    uint32_t Surface = 0;
    MaterialRef Material;
    Rect Area;  // Texture coordinates of the image, for materials whose effect depends on the position within it.
  };
  std::vector<Vertex> Vertices;
  std::vector<uint32_t> Triangles;  // Three vertex indices for each triangle.
  std::vector<Part> Parts;

private:
  // Returns the last part if it has these settings, or adds a new one.
  Part& PartFor(const Texture& texture, MaterialRef material, Rect area);
};

}  // namespace Engine
