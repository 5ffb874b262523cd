#include "engine/canvas/image.h"

#include <algorithm>

#include "engine/canvas/styles.h"
#include "engine/core/object.h"

namespace Engine {
namespace {

// Returns the part of a rectangle that is visible if only a fraction of it is filled.
Rect VisiblePart(Rect area, float fill, FillFrom fillFrom) {
  if (fillFrom == FillFrom::Right) area.x += area.width * (1 - fill);
  if (fillFrom == FillFrom::Top) area.y += area.height * (1 - fill);
  if (fillFrom == FillFrom::Left || fillFrom == FillFrom::Right) area.width *= fill;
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
  const bool isBox = !sprite && !style.empty();
  return isBox && state == State::Pressed ? Styles::Instance().FindBoxStyle(style).EdgeHeight : 0;
}

void Image::Build(Mesh& mesh, Rect area, float pixelsPerUnit) {
  if (sprite && sprite->Border != Rect()) return AddNineSliceTo(mesh, area);
  if (sprite) return AddSpriteTo(mesh, area);
  // A partly filled box becomes shorter instead of being cut off, so that a bar keeps its round ends.
  Rect filledArea = VisiblePart(area, fill, fillFrom);
  if (!style.empty()) return AddBoxTo(mesh, filledArea, pixelsPerUnit);
  const Texture& white = Texture::White();
  mesh.AddImage(filledArea, white, {0, 0, float(white.Width), float(white.Height)}, /*color*/ {}, material);
}

void Image::AddBoxTo(Mesh& mesh, Rect area, float pixelsPerUnit) {
  std::string styleName = style;
  // Disabled objects are grey, but never translucent. For example, "button blue" becomes "button grey".
  if (state == State::Locked) styleName = style.substr(0, style.find(' ')) + " grey";
  const BoxStyle& boxStyle = Styles::Instance().FindBoxStyle(styleName);
  styleTexture = (state == State::Pressed ? boxStyle.Pressed() : boxStyle).AddTo(mesh, area, pixelsPerUnit, material);
}

void Image::AddSpriteTo(Mesh& mesh, Rect area) const {
  Rect source = sprite->Area;
  if (keepsAspect && source.width > 0 && source.height > 0) {
    float scale = std::min(area.width / source.width, area.height / source.height);
    Vector2 size = source.Size() * scale;
    area = {area.x + (area.width - size.x) / 2, area.y + (area.height - size.y) / 2, size.x, size.y};
  }
  if (fill < 1) {
    // Texture rows are counted from the top.
    Rect visiblePart = VisiblePart({0, 0, 1, 1}, fill, fillFrom);
    source = {source.x + source.width * visiblePart.x,
              source.y + source.height * (1 - visiblePart.y - visiblePart.height), source.width * visiblePart.width,
              source.height * visiblePart.height};
    area = VisiblePart(area, fill, fillFrom);
  }
  mesh.AddImage(area, *sprite->Texture, source, /*color*/ {}, material);
}

void Image::AddNineSliceTo(Mesh& mesh, Rect area) const {
  const Rect& border = sprite->Border;  // x, y, width and height are the left, bottom, right and top borders.
  const Rect& spriteArea = sprite->Area;
  // Borders that don't fit into the area are scaled down. The 0.001 prevents division by zero.
  float borderScale = std::min(
      {1.0f, area.width / (border.x + border.width + 0.001f), area.height / (border.y + border.height + 0.001f)});
  float x[] = {area.x, area.x + border.x * borderScale, area.x + area.width - border.width * borderScale,
               area.x + area.width};
  float y[] = {area.y, area.y + border.y * borderScale, area.y + area.height - border.height * borderScale,
               area.y + area.height};
  float u[] = {spriteArea.x, spriteArea.x + border.x, spriteArea.x + spriteArea.width - border.width,
               spriteArea.x + spriteArea.width};
  float v[] = {spriteArea.y + spriteArea.height, spriteArea.y + spriteArea.height - border.y,
               spriteArea.y + border.height, spriteArea.y};
  for (int row = 0; row < 3; row++) {
    for (int column = 0; column < 3; column++) {
      Rect target = Rect::Between({x[column], y[row]}, {x[column + 1], y[row + 1]});
      Rect source = Rect::Between({u[column], v[row + 1]}, {u[column + 1], v[row]});
      if (target.width > 0 && target.height > 0)
        mesh.AddImage(target, *sprite->Texture, source, /*color*/ {}, material);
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
  float top = 1 - part.y - part.height;  // Texture rows are counted from the top, but `part.y` from the bottom.
  mesh.AddImage(area, *texture, {part.x * width, top * height, part.width * width, part.height * height}, /*color*/ {},
                material);
}

}  // namespace Engine
