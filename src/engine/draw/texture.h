#pragma once

#include <functional>
#include <memory>
#include <string>

#include "base/color.h"
#include "engine/core/asset.h"
#include "engine/draw/pixels.h"

namespace Engine {

// A picture for the graphics card. All of them, letters too, are pages of one stack, so that a whole frame can be drawn
// in one go. Only what is drawn into, a render target, has a surface of its own.
class Texture : public Asset {
public:
  // What is too large for the card is scaled down.
  static std::unique_ptr<Texture> Make(std::string name, Pixels pixels);
  // Read whenever it comes into view, by another thread; alpha is multiplied in.
  static std::unique_ptr<Texture> Make(std::string name, int width, int height, std::function<Pixels()> read);
  static std::unique_ptr<Texture> MakeTarget(std::string name, int width, int height);
  static const Texture& White();  // For shapes in plain colours.
  Texture() = default;
  ~Texture();

  int Width = 0;
  int Height = 0;

  int Page = -1;         // Of the Stack; none for a render target.
  uint32_t Surface = 0;  // The render target's, once it has been drawn into.

  // From pixels of this picture, counted from its upper left, to what the Painter takes. Wherever the picture lies on
  // the card, now or later, the Graphics adds that.
  Vector2 ToUv(Vector2 pixel) const {
    if (Page < 0) return {pixel.x / float(Width), 1 - pixel.y / float(Height)};
    constexpr float layer = 2048;
    return {(float(inset) + pixel.x) / layer, (float(inset) + pixel.y) / layer};
  }

private:
  int inset = 0;  // So much of its page lies around it.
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
  static std::unique_ptr<Sprite> Make(std::string name, Pixels pixels, Vector2 pivot = {0.5f, 0.5f});

  Vector2 Size() const { return Area.Size() / PixelsPerUnit; }
  Rect Bounds() const {  // Around the pivot, in units.
    Vector2 size = Size();
    return {-Pivot.x * size.x, -Pivot.y * size.y, size.x, size.y};
  }
};

}  // namespace Engine
