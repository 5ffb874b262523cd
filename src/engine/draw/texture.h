#pragma once

#include <functional>
#include <memory>
#include <string>

#include "base/color.h"
#include "engine/core/asset.h"
#include "engine/draw/pixels.h"

namespace Engine {

// An image that can be drawn. All images and glyphs share one large OpenGL texture (see TextureAtlas), so that a whole
// frame needs only a few draw calls. The exceptions are render targets, which cameras draw into: each has its own
// OpenGL texture.
class Texture : public Asset {
public:
  // Creates a texture from an image. Scales the image down if it is too large for the atlas.
  static std::unique_ptr<Texture> Make(std::string name, Pixels pixels);
  // `read` has to return the image with premultiplied alpha. It can be called on any thread, whenever the image is
  // uploaded to the GPU.
  static std::unique_ptr<Texture> Make(std::string name, int width, int height, std::function<Pixels()> read);
  static std::unique_ptr<Texture> MakeTarget(std::string name, int width, int height);
  static const Texture& White();  // A white image, for drawing shapes in a single colour.
  Texture() = default;
  ~Texture();

  int Width = 0;
  int Height = 0;

  int Page = -1;         // Index in TextureAtlas::Pages. -1 for a render target.
  uint32_t Surface = 0;  // The OpenGL texture of a render target. 0 until something is drawn into it.

  // Converts a position in pixels, from the upper left corner of this image, to the texture coordinates that Painter
  // expects. They don't include the image's position in the atlas: Graphics adds it later, because it may change.
  Vector2 ToUv(Vector2 pixel) const {
    if (Page < 0) return {pixel.x / float(Width), 1 - pixel.y / float(Height)};
    constexpr float layerSize = 2048;  // TextureAtlas::LayerSize.
    return {(float(inset) + pixel.x) / layerSize, (float(inset) + pixel.y) / layerSize};
  }

private:
  int inset = 0;  // Width of the border around the visible image, in pixels.
};

// The part of a texture that is shown as one image.
class Sprite : public Asset {
public:
  Ref<const Engine::Texture> Texture;
  std::unique_ptr<Engine::Texture> OwnTexture;  // Null if other sprites may use the same texture.
  Rect Area;                                    // In pixels, from the upper left corner of the texture.
  Vector2 Pivot = {0.5f, 0.5f};                 // Relative to the size of the area, from its lower left corner.
  float PixelsPerUnit = 100;
  Rect Border;  // The parts that keep their size when the sprite is stretched, in pixels: left, bottom, right, top.

  // Creates a sprite that shows a whole image, such as a download or a screenshot.
  static std::unique_ptr<Sprite> Make(std::string name, Pixels pixels, Vector2 pivot = {0.5f, 0.5f});

  Vector2 Size() const { return Area.Size() / PixelsPerUnit; }
  // Relative to the pivot, in units.
  Rect Bounds() const {
    Vector2 size = Size();
    return {-Pivot.x * size.x, -Pivot.y * size.y, size.x, size.y};
  }
};

}  // namespace Engine
