#include "engine/canvas/box_style.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

namespace Engine {
namespace {

// The highlight's distance from the sides and the top of the face, and its height, in canvas units.
constexpr float lightLeft = 9, lightTop = 6, lightHeight = 13;

constexpr int padding = 1;  // Transparent pixels around each image. They keep the edges of rotated boxes smooth.

// A rounded rectangle in an image, in pixels from the upper left corner.
struct Shape {
  float left, top, right, bottom, radius;

  Shape Inset(float sideWidth, float topHeight, float bottomHeight) const {
    Shape inner{left + sideWidth, top + topHeight, right - sideWidth, bottom - bottomHeight,
                std::max(0.0f, radius - sideWidth)};
    inner.radius = std::min({inner.radius, (inner.right - inner.left) / 2, (inner.bottom - inner.top) / 2});
    return inner;
  }
  // Returns how much of the pixel centred at (x, y) is covered, from 0 to 1.
  float CoverageAt(float x, float y, float softness) const {
    float halfWidth = (right - left) / 2, halfHeight = (bottom - top) / 2;
    if (halfWidth <= 0 || halfHeight <= 0) return 0;
    float cornerX = std::abs(x - left - halfWidth) - halfWidth + radius,
          cornerY = std::abs(y - top - halfHeight) - halfHeight + radius;
    // The signed distance from the edge, negative inside.
    float distance = std::hypot(std::max(cornerX, 0.0f), std::max(cornerY, 0.0f)) +
                     std::min(std::max(cornerX, cornerY), 0.0f) - radius;
    return std::clamp(0.5f - distance / softness, 0.0f, 1.0f);
  }
};

// Blends a shape over the pixels, which have straight alpha. `softness` is the width of the shape's blurred edge, in
// pixels.
void Paint(Pixels& pixels, const Shape& shape, Color color, float softness = 1) {
  if (color.a <= 0) return;
  int firstX = std::max(0, int(shape.left - softness)), endX = std::min(pixels.Width, int(shape.right + softness) + 1);
  int firstY = std::max(0, int(shape.top - softness)), endY = std::min(pixels.Height, int(shape.bottom + softness) + 1);
  for (int y = firstY; y < endY; y++) {
    for (int x = firstX; x < endX; x++) {
      float alpha = color.a * shape.CoverageAt(float(x) + 0.5f, float(y) + 0.5f, softness);
      if (alpha <= 0) continue;
      uint8_t* pixel = pixels.At(x, y);
      float remainingAlpha = float(pixel[3]) / 255 * (1 - alpha), totalAlpha = alpha + remainingAlpha;
      const float channels[] = {color.r, color.g, color.b};
      for (int i = 0; i < 3; i++) {
        pixel[i] = uint8_t(std::lround((channels[i] * 255 * alpha + float(pixel[i]) * remainingAlpha) / totalAlpha));
      }
      pixel[3] = uint8_t(std::lround(totalAlpha * 255));
    }
  }
}

// The image of a box, and the width of its borders, which aren't stretched.
struct NineSlice {
  std::shared_ptr<const Texture> texture;
  float left, bottom, top;  // The right border is as wide as the left one.
  // For each axis, true if the box is too small for the image to be stretched. The image is then exactly as wide or
  // high as the box.
  bool isFixedSize[2];
};

// Boxes with the same style and scale share an image, regardless of their size. Only small ones need their own.
class BoxImageCache {
public:
  const NineSlice& FindOrDraw(const BoxStyle& style, float width, float height, float scale) {
    // The sizes of the borders, in canvas units.
    float faceTop = style.PressDepth + style.Outline + style.Rim;
    float side = std::max(style.Radius, style.Outline + style.Rim + lightLeft + lightHeight / 2);
    float top = std::max(style.Radius + style.PressDepth, faceTop + (style.Light > 0 ? lightTop + lightHeight : 0));
    float bottom = std::max(style.Radius, style.Outline) + style.EdgeHeight;
    // Convert the sizes to pixels, and add one, because the antialiased edge of a shape extends half a pixel beyond it.
    auto toPixels = [&](float length) { return int(std::ceil(length * scale)); };
    int sidePixels = toPixels(side) + 1;
    int topPixels = toPixels(top) + 1;
    int bottomPixels = toPixels(bottom) + 1;

    bool isTooNarrow = width * scale < float(2 * sidePixels);
    bool isTooLow = height * scale < float(topPixels + bottomPixels);
    // The two extra pixels between the borders are the part that gets stretched.
    int imageWidth = isTooNarrow ? std::max(1, int(std::lround(width * scale))) : 2 * sidePixels + 2;
    int imageHeight = isTooLow ? std::max(1, int(std::lround(height * scale))) : topPixels + bottomPixels + 2;

    auto [image, isNew] = images.try_emplace(Key{style, imageWidth, imageHeight, scale});
    if (isNew) {
      if (images.size() > 500) DropUnused();
      image->second = {Texture::Make("Block", style.Draw(imageWidth, imageHeight, scale)),
                       float(sidePixels + padding),
                       float(bottomPixels + toPixels(style.Shadow) + padding),
                       float(topPixels + padding),
                       {isTooNarrow, isTooLow}};
    }
    return image->second;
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
  void DropUnused() {
    // Deletes images that only the cache still refers to. An entry that is just being added has no texture yet, so its
    // use count is 0, and it is kept.
    std::erase_if(images, [](const auto& entry) { return entry.second.texture.use_count() == 1; });
  }
  std::map<Key, NineSlice> images;
};

}  // namespace

// When a button is pressed, its face moves down to where the edge was, and takes the colour of the edge.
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
  // An inset of 0 doesn't change the size, but limits the radius to half of it.
  Shape whole = Shape{padding, padding + PressDepth * scale, right, bottom, Radius * scale}.Inset(0, 0, 0);
  if (Shadow > 0) {
    Shape shadow = whole;
    shadow.top += Shadow * scale;
    shadow.bottom += (Shadow - 1) * scale;  // The soft edge extends the shadow by another unit.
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
  // Never destroyed, so that the destruction order of static variables doesn't matter.
  static BoxImageCache& cache = *new BoxImageCache;
  const NineSlice& nineSlice = cache.FindOrDraw(*this, bounds.width, bounds.height, scale);
  const Texture& texture = *nineSlice.texture;

  // Where the image is cut, in image pixels and in canvas units. There are 4 lines in each direction, or 2 if the image
  // isn't stretched in that direction.
  struct CutLine {
    float pixel, unit;
  };
  auto width = float(texture.Width), height = float(texture.Height);
  float margin = padding / scale, left = bounds.x - margin, right = bounds.x + bounds.width + margin;
  CutLine columnLines[4] = {{0, left},
                            {nineSlice.left, left + nineSlice.left / scale},
                            {width - nineSlice.left, right - nineSlice.left / scale},
                            {width, right}};
  float bottom = bounds.y - Shadow - margin, top = bounds.y + bounds.height + margin;
  CutLine rowLines[4] = {{height, bottom},
                         {height - nineSlice.bottom, bottom + nineSlice.bottom / scale},
                         {nineSlice.top, top - nineSlice.top / scale},
                         {0, top}};
  int columns = 4, rows = 4;
  if (nineSlice.isFixedSize[0]) {
    columnLines[1] = columnLines[3];
    columns = 2;
  }
  if (nineSlice.isFixedSize[1]) {
    rowLines[1] = rowLines[3];
    rows = 2;
  }

  Vertex vertices[16];     // One for each intersection of two lines.
  uint16_t triangles[54];  // Two triangles for each of up to 9 parts.
  int vertexCount = 0, indexCount = 0;
  for (int row = 0; row < rows; row++) {
    for (int column = 0; column < columns; column++) {
      vertices[vertexCount] = {{columnLines[column].unit, rowLines[row].unit},
                               texture.ToUv({columnLines[column].pixel, rowLines[row].pixel}),
                               /*Color*/ {}};
      if (row > 0 && column > 0) {
        int below = vertexCount - columns;  // The vertex below this one.
        for (int corner : {below - 1, below, vertexCount, below - 1, vertexCount, vertexCount - 1})
          triangles[indexCount++] = uint16_t(corner);
      }
      vertexCount++;
    }
  }
  mesh.Add({vertices, size_t(vertexCount)}, {triangles, size_t(indexCount)}, texture, material);
  return nineSlice.texture;
}

}  // namespace Engine
