#include "engine/canvas/label.h"

#include <algorithm>

#include "engine/canvas/canvas.h"
#include "engine/canvas/layout.h"
#include "engine/canvas/styles.h"

namespace Engine {

void Label::SetText(std::string_view to) {
  if (text == to) return;
  text = to;
  Changed();
}

void Label::SetStyle(std::string to) {
  style = std::move(to);
  Color = {};
  TakeColor();
  Changed();
}

void Label::SetFont(Ref<const Font> to) {
  font = to;
  Changed();
}

void Label::SetSize(float to) {
  size = to;
  Changed();
}

void Label::SetTags(bool to) {
  hasTags = to;
  Changed();
}

void Label::Changed() {
  MarkDirty();
  Layout::SizeChanged(*Owner());
}

void Label::Created() { TakeColor(); }

void Label::FieldsChanged() {
  TakeColor();
  Changed();
}

// Whoever asks a label for its colour gets the one that is seen.
void Label::TakeColor() {
  if (Color == ::Color()) Color = Styles::House().FindText(style).Color;
}

bool Label::IsOld() const { return Color.r != builtColor.r || Color.g != builtColor.g || Color.b != builtColor.b; }

void Label::LayOut(Rect area) {
  const TextLook& look = Styles::House().FindText(style);
  TextStyle how;
  how.Font = font ? font : look.Font;
  how.Size = size > 0 ? size : look.Size;
  how.Color = {Color.r, Color.g, Color.b, 1};
  how.Across = align.Min.x < 0.25f ? AlignX::Left : align.Min.x > 0.75f ? AlignX::Right : AlignX::Center;
  how.Along = align.Min.y < 0.25f ? AlignY::Bottom : align.Min.y > 0.75f ? AlignY::Top : AlignY::Middle;
  how.LineSpacing = lineSpacing;
  how.HasTags = hasTags;
  how.WrapWidth = look.Wraps ? std::max(1.0f, area.width) : 0;
  laidOut.Set(text, how);
  // Some languages need longer words than others.
  if (!look.Wraps && area.width > 0 && laidOut.Size().x > area.width) {
    how.Size *= std::max(0.5f, area.width / laidOut.Size().x);
    laidOut.Set(text, how);
  }
}

Vector2 Label::PreferredSize() {
  Rect area = Get<Rectangle>()->Area();
  if (!Styles::House().FindText(style).Wraps) area.width = 0;
  LayOut(area);
  return laidOut.Size();
}

void Label::Build(Mesh& mesh, Rect area, float pixelsPerUnit) {
  builtColor = Color;
  LayOut(area);
  laidOut.AddTo(mesh, area, pixelsPerUnit, {}, material);
}

std::string Label::LinkAt(const PointerEvent& event) {
  Ref<Rectangle> rect = Get<Rectangle>();
  std::optional<Vector2> point = Canvas::ToLocal(*rect, event.Position, event.PressCamera);
  return point ? std::string(laidOut.LinkAt(*point, rect->Area())) : "";
}

}  // namespace Engine
