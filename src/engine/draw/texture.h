#pragma once

#include <memory>
#include <string>

#include "base/color.h"
#include "engine/core/asset.h"
#include "engine/draw/pixels.h"

namespace Engine {

// A picture for the graphics card. All of them, letters too, share the pages of one stack, so that a whole frame
// can be drawn in one go. Only what is drawn into, a render target, has a surface of its own.
class Texture : public Asset {
public:
  static constexpr int PageSize = 2048;

  // Takes a place on the stack. Larger pictures than a page are scaled down.
  static std::unique_ptr<Texture> Make(std::string name, const Pixels& pixels);
  // A picture file that fills a page, read when its first sprite is drawn.
  static std::unique_ptr<Texture> OfPage(std::string file, int width, int height);
  static std::unique_ptr<Texture> MakeTarget(std::string name, int width, int height);
  static const Texture& White();  // For shapes in plain colours.
  Texture() = default;
  ~Texture();

  int Width = 0;
  int Height = 0;

  int Page = -1;  // None for a render target.
  int Left = 0;   // Where it begins on the page, in pixels.
  int Top = 0;
  uint32_t Surface = 0;  // The render target's, once it has been drawn into.

  // From pixels of this picture, counted from its upper left, to the 0..1 of what is bound.
  Vector2 ToUv(Vector2 pixel) const {
    if (Page < 0) return {pixel.x / float(Width), 1 - pixel.y / float(Height)};
    return {(float(Left) + pixel.x) / PageSize, (float(Top) + pixel.y) / PageSize};
  }

private:
  int takenWidth = 0;  // Of the place on the page, to be given back.
  int takenHeight = 0;
};

// A part of a texture that is shown as one picture.
class Sprite : public Asset {
public:
  Ref<const Engine::Texture> Texture;
  std::unique_ptr<Engine::Texture> OwnTexture;  // Of a picture that shares it with no other.
  Rect Area;                                    // In the texture's pixels, from its upper left.
  Vector2 Pivot = {0.5f, 0.5f};                 // In parts of the area, from its lower left.
  float PixelsPerUnit = 100;
  Rect Border;  // What keeps its size when the picture is stretched, in pixels: left, bottom, right, top.

  // All of one picture, as it was downloaded or captured. Whoever makes it keeps it.
  static std::unique_ptr<Sprite> Make(std::string name, const Pixels& pixels, Vector2 pivot = {0.5f, 0.5f});

  Vector2 Size() const { return Area.Size() / PixelsPerUnit; }
  Rect Bounds() const {  // Around the pivot, in units.
    Vector2 size = Size();
    return {-Pivot.x * size.x, -Pivot.y * size.y, size.x, size.y};
  }
};

}  // namespace Engine
