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
  Vector2 Uv;  // As Texture::ToUv gives it.
  ::Color Color;
};

// Pictures, shapes and letters in a space of their own, made once and drawn as often as wanted: what a widget, a
// text or a particle system hands to the Painter. Later parts cover earlier ones.
class Mesh {
public:
  using MaterialRef = Ref<const Material>;  // None is the usual one.

  void Clear();  // Keeps its memory.

  void Add(std::span<const Vertex> vertices, std::span<const uint16_t> triangles, const Texture& texture,
           MaterialRef material = nullptr);
  // `area` of the texture, in its pixels from the upper left, stretched over `place`.
  void AddPicture(Rect place, const Texture& texture, Rect area, Color color = {}, MaterialRef material = nullptr);
  void AddSprite(Rect place, const Sprite& sprite, Color color = {}, MaterialRef material = nullptr);
  // Stretched so that its border, `scale` units a pixel, keeps its width.
  void AddNineSlice(Rect place, const Sprite& sprite, float scale, Color color = {}, MaterialRef material = nullptr);

  // Vertices that belong together because one texture and one material serve them.
  struct Part {
    uint32_t FirstVertex = 0, FirstIndex = 0;
    int Page = 0;
    uint32_t Surface = 0;
    MaterialRef Material;
    Rect Area;  // The picture in its texture, for looks that go across it.
  };
  std::vector<Vertex> Vertices;
  std::vector<uint32_t> Triangles;  // Three vertices each.
  std::vector<Part> Parts;

private:
  Part& PartFor(const Texture& texture, MaterialRef material, Rect area);
};

}  // namespace Engine
