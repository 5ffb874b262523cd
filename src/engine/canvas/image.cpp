#include "engine/canvas/image.h"

#include <algorithm>

#include "engine/canvas/styles.h"
#include "engine/core/object.h"

namespace Engine {
namespace {

// Returns the visible part of a rectangle.
Rect Filled(Rect area, float fill, FillFrom from) {
  if (from == FillFrom::Right) area.x += area.width * (1 - fill);
  if (from == FillFrom::Top) area.y += area.height * (1 - fill);
  if (from == FillFrom::Left || from == FillFrom::Right) area.width *= fill;
  else area.height *= fill;
  return area;
}

}  // namespace

void Image::SetSprite(Ref<const Sprite> newSprite) {
  if (sprite == newSprite) return;
  sprite = newSprite;
  MarkDirty();
}

void Image::SetStyle(std::string newStyle) {
  if (style == newStyle) return;
  style = std::move(newStyle);
  MarkDirty();
}

Vector2 Image::PreferredSize() { return sprite ? sprite->Area.Size() : Graphic::PreferredSize(); }

void Image::SetNativeSize() { Get<Rectangle>()->SetSize(PreferredSize()); }

void Image::SetFill(float newFill) {
  newFill = std::clamp(newFill, 0.0f, 1.0f);
  if (fill == newFill) return;
  fill = newFill;
  MarkDirty();
}

void Image::SetState(State newState) {
  if (state == newState) return;
  state = newState;
  MarkDirty();
}

float Image::PressDepth() const {
  return state == State::Pressed && !sprite && !style.empty() ? Styles::Instance().FindBoxStyle(style).EdgeHeight : 0;
}

void Image::Build(Mesh& mesh, Rect area, float pixelsPerUnit) {
  if (sprite && sprite->Border != Rect()) {
    BuildNineSlice(mesh, area, pixelsPerUnit);
  } else if (sprite) {
    BuildSprite(mesh, area);
  } else if (!style.empty()) {
    // Disabled objects are grey, but never translucent.
    std::string_view shape = std::string_view(style).substr(0, style.find(' '));
    const BoxStyle& boxStyle =
        Styles::Instance().FindBoxStyle(state == State::Locked ? std::string(shape) + " grey" : style);
    // The whole box becomes shorter, so that a bar keeps its round ends.
    styleTexture = (state == State::Pressed ? boxStyle.Pressed() : boxStyle)
                       .AddTo(mesh, Filled(area, fill, fillFrom), pixelsPerUnit, material);
  } else {
    const Texture& white = Texture::White();
    mesh.AddImage(Filled(area, fill, fillFrom), white, {0, 0, float(white.Width), float(white.Height)}, {}, material);
  }
}

void Image::BuildSprite(Mesh& mesh, Rect area) const {
  Rect pixels = sprite->Area;
  if (keepsAspect && pixels.width > 0 && pixels.height > 0) {
    float scale = std::min(area.width / pixels.width, area.height / pixels.height);
    Vector2 size = pixels.Size() * scale;
    area = {area.x + (area.width - size.x) / 2, area.y + (area.height - size.y) / 2, size.x, size.y};
  }
  if (fill < 1) {
    // Pixels are counted from the top.
    Rect shown = Filled({0, 0, 1, 1}, fill, fillFrom);
    pixels = {pixels.x + pixels.width * shown.x, pixels.y + pixels.height * (1 - shown.y - shown.height),
              pixels.width * shown.width, pixels.height * shown.height};
    area = Filled(area, fill, fillFrom);
  }
  mesh.AddImage(area, *sprite->Texture, pixels, {}, material);
}

// Stretches the middle of the sprite, but not its borders.
void Image::BuildNineSlice(Mesh& mesh, Rect area, float) const {
  const Rect& border = sprite->Border;  // The widths of the left, bottom, right and top border, in this order.
  const Rect& pixels = sprite->Area;
  float shrink = std::min(
      {1.0f, area.width / (border.x + border.width + 0.001f), area.height / (border.y + border.height + 0.001f)});
  float x[] = {area.x, area.x + border.x * shrink, area.x + area.width - border.width * shrink, area.x + area.width};
  float y[] = {area.y, area.y + border.y * shrink, area.y + area.height - border.height * shrink, area.y + area.height};
  float u[] = {pixels.x, pixels.x + border.x, pixels.x + pixels.width - border.width, pixels.x + pixels.width};
  float v[] = {pixels.y + pixels.height, pixels.y + pixels.height - border.y, pixels.y + border.height, pixels.y};
  for (int row = 0; row < 3; row++) {
    for (int column = 0; column < 3; column++) {
      Rect target = Rect::Between({x[column], y[row]}, {x[column + 1], y[row + 1]});
      Rect source = Rect::Between({u[column], v[row + 1]}, {u[column + 1], v[row]});
      if (target.width > 0 && target.height > 0) mesh.AddImage(target, *sprite->Texture, source, {}, material);
    }
  }
}

void RawImage::SetTexture(Ref<const Texture> newTexture) {
  texture = newTexture;
  MarkDirty();
}

void RawImage::Build(Mesh& mesh, Rect area, float) {
  if (!texture) return;
  auto width = float(texture->Width), height = float(texture->Height);
  mesh.AddImage(area, *texture,
                {part.x * width, (1 - part.y - part.height) * height, part.width * width, part.height * height}, {},
                material);
}

}  // namespace Engine
