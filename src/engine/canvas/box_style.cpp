#include "engine/canvas/box_style.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

namespace Engine {
namespace {

// The position of the band of light, relative to the corner of the face, and its height.
constexpr float lightLeft = 9, lightTop = 6, lightHeight = 13;

constexpr int padding = 1;  // Transparent pixels around each image. They keep the edges of rotated boxes smooth.

// A rounded rectangle in an image, in pixels and with y from the top.
struct Shape {
  float left, top, right, bottom, radius;

  Shape Inset(float side, float above, float below) const {
    Shape inner{left + side, top + above, right - side, bottom - below, std::max(0.0f, radius - side)};
    inner.radius = std::min({inner.radius, (inner.right - inner.left) / 2, (inner.bottom - inner.top) / 2});
    return inner;
  }
  // Returns how much of the pixel with this centre is inside.
  float CoverageAt(float x, float y, float softness) const {
    float halfWidth = (right - left) / 2, halfHeight = (bottom - top) / 2;
    if (halfWidth <= 0 || halfHeight <= 0) return 0;
    float dx = std::abs(x - left - halfWidth) - halfWidth + radius,
          dy = std::abs(y - top - halfHeight) - halfHeight + radius;
    float outside = std::hypot(std::max(dx, 0.0f), std::max(dy, 0.0f)) + std::min(std::max(dx, dy), 0.0f) - radius;
    return std::clamp(0.5f - outside / softness, 0.0f, 1.0f);
  }
};

void Paint(Pixels& pixels, const Shape& shape, Color color, float softness = 1) {
  if (color.a <= 0) return;
  for (int y = std::max(0, int(shape.top - softness)); y < std::min(pixels.Height, int(shape.bottom + softness) + 1);
       y++) {
    for (int x = std::max(0, int(shape.left - softness)); x < std::min(pixels.Width, int(shape.right + softness) + 1);
         x++) {
      float over = color.a * shape.CoverageAt(float(x) + 0.5f, float(y) + 0.5f, softness);
      if (over <= 0) continue;
      uint8_t* pixel = pixels.At(x, y);
      float below = float(pixel[3]) / 255 * (1 - over), whole = over + below;
      const float to[] = {color.r, color.g, color.b};
      for (int i = 0; i < 3; i++) {
        pixel[i] = uint8_t(std::lround((to[i] * 255 * over + float(pixel[i]) * below) / whole));
      }
      pixel[3] = uint8_t(std::lround(whole * 255));
    }
  }
}

// The image of a box, and the width of its borders, which aren't stretched.
struct NineSlice {
  std::shared_ptr<const Texture> texture;
  float left, bottom, top;  // The right border is as wide as the left one.
  // Whether the box is too small to be stretched, horizontally and vertically. If so, its image has exactly the size of
  // the box.
  bool isFixedSize[2];
};

// Boxes with the same style and scale share an image, whatever their size. Only small ones need their own.
class BoxImageCache {
public:
  const NineSlice& Find(const BoxStyle& style, float width, float height, float scale) {
    auto pixels = [&](float length) { return int(std::ceil(length * scale)); };
    float sink = style.PressDepth + style.Outline;
    float side = std::max(style.Radius, style.Outline + style.Rim + lightLeft + lightHeight / 2);
    float top =
        std::max(style.Radius + style.PressDepth, sink + style.Rim + (style.Light > 0 ? lightTop + lightHeight : 0));
    float bottom = std::max(style.Radius, style.Outline) + style.EdgeHeight;
    int left = pixels(side) + 1, above = pixels(top) + 1, below = pixels(bottom) + 1, shadow = pixels(style.Shadow);
    bool isNarrow = width * scale < float(2 * left), isFlat = height * scale < float(above + below);
    int w = isNarrow ? std::max(1, int(std::lround(width * scale))) : 2 * left + 2;
    int h = isFlat ? std::max(1, int(std::lround(height * scale))) : above + below + 2;

    auto [found, isNew] = images.try_emplace(Key{style, w, h, scale});
    if (isNew) {
      if (images.size() > 500) DropUnused(found);
      found->second = {Texture::Make("Block", style.Draw(w, h, scale)),
                       float(left + padding),
                       float(below + shadow + padding),
                       float(above + padding),
                       {isNarrow, isFlat}};
    }
    return found->second;
  }

private:
  struct Key {
    BoxStyle style;
    int width, height;
    float scale;
    auto Order() const {
      auto color = [](const Color& c) { return std::tie(c.r, c.g, c.b, c.a); };
      return std::tuple_cat(std::tie(width, height, scale, style.Radius, style.Outline, style.Rim, style.EdgeHeight,
                                     style.Light, style.Shadow, style.PressDepth),
                            color(style.OutlineColor), color(style.Face), color(style.Edge));
    }
    bool operator<(const Key& other) const { return Order() < other.Order(); }
  };
  void DropUnused(std::map<Key, NineSlice>::iterator except) {
    for (auto at = images.begin(); at != images.end();) {
      at = at != except && at->second.texture.use_count() == 1 ? images.erase(at) : std::next(at);
    }
  }
  std::map<Key, NineSlice> images;
};

}  // namespace

BoxStyle BoxStyle::Pressed() const {
  BoxStyle pressed = *this;
  pressed.PressDepth = EdgeHeight;
  pressed.EdgeHeight = pressed.Light = 0;
  pressed.Face = Edge;
  return pressed;
}

Pixels BoxStyle::Draw(int width, int height, float scale) const {
  Pixels pixels(width + 2 * padding, height + 2 * padding + int(std::ceil(Shadow * scale)));
  auto right = float(width + padding), bottom = float(height + padding);
  Shape whole = Shape{padding, padding + PressDepth * scale, right, bottom, Radius * scale}.Inset(0, 0, 0);
  if (Shadow > 0) {
    Shape shadow = whole;
    shadow.top += Shadow * scale;
    shadow.bottom += (Shadow - 1) * scale;
    Paint(pixels, shadow, {OutlineColor.r, OutlineColor.g, OutlineColor.b, 0.3f}, 2 * scale);
  }
  if (Outline > 0) Paint(pixels, whole, OutlineColor);
  Shape edge = whole.Inset(Outline * scale, Outline * scale, Outline * scale);
  if (Rim > 0 || EdgeHeight > 0) Paint(pixels, edge, Edge);
  Shape face = edge.Inset(Rim * scale, Rim * scale, std::max(Rim, EdgeHeight) * scale);
  Paint(pixels, face, Face);
  if (Light > 0) {
    Shape light = face;
    light.left += lightLeft * scale;
    light.right -= lightLeft * scale;
    light.top += lightTop * scale;
    light.bottom = std::min(light.top + lightHeight * scale, face.bottom);
    light.radius = (light.bottom - light.top) / 2;
    Paint(pixels, light.Inset(0, 0, 0), {1, 1, 1, Light});
  }
  return pixels;
}

std::shared_ptr<const Texture> BoxStyle::AddTo(Mesh& mesh, Rect bounds, float scale, Mesh::MaterialRef material) const {
  if (bounds.width <= 0 || bounds.height <= 0 || scale <= 0) return nullptr;
  // Never destroyed, so that it doesn't depend on other static variables at the end of the program.
  static BoxImageCache& cache = *new BoxImageCache;
  const NineSlice& sliced = cache.Find(*this, bounds.width, bounds.height, scale);
  const Texture& texture = *sliced.texture;

  // Where the image is cut, in pixels of the image and in units of the canvas. There are 4 lines in each direction, or
  // 2 if the image isn't stretched in that direction.
  struct Line {
    float pixel, unit;
  };
  auto width = float(texture.Width), height = float(texture.Height);
  float margin = padding / scale, first = bounds.x - margin, last = bounds.x + bounds.width + margin;
  Line across[4] = {{0, first},
                    {sliced.left, first + sliced.left / scale},
                    {width - sliced.left, last - sliced.left / scale},
                    {width, last}};
  float low = bounds.y - Shadow - margin, high = bounds.y + bounds.height + margin;
  Line upwards[4] = {{height, low},
                     {height - sliced.bottom, low + sliced.bottom / scale},
                     {sliced.top, high - sliced.top / scale},
                     {0, high}};
  int columns = 4, rows = 4;
  if (sliced.isFixedSize[0]) {
    across[1] = across[3];
    columns = 2;
  }
  if (sliced.isFixedSize[1]) {
    upwards[1] = upwards[3];
    rows = 2;
  }

  Vertex vertices[16];
  uint16_t triangles[54];
  int count = 0, corners = 0;
  for (int row = 0; row < rows; row++) {
    for (int column = 0; column < columns; column++) {
      vertices[count] = {
          {across[column].unit, upwards[row].unit}, texture.ToUv({across[column].pixel, upwards[row].pixel}), {}};
      if (row > 0 && column > 0) {
        // The vertex below this one.
        int right = count - columns;
        for (int corner : {right - 1, right, count, right - 1, count, count - 1})
          triangles[corners++] = uint16_t(corner);
      }
      count++;
    }
  }
  mesh.Add({vertices, size_t(count)}, {triangles, size_t(corners)}, texture, material);
  return sliced.texture;
}

}  // namespace Engine
