#include "engine/canvas/label.h"

#include <algorithm>

#include "engine/canvas/canvas.h"
#include "engine/canvas/layout.h"
#include "engine/canvas/styles.h"

namespace Engine {

void Label::SetText(std::string_view to) {
  if (text == to) return;
  text = to;
  Invalidate();
}

void Label::SetStyle(std::string to) {
  style = std::move(to);
  Color = {};
  ApplyStyleColor();
  Invalidate();
}

void Label::SetFont(Ref<const Font> to) {
  font = to;
  Invalidate();
}

void Label::SetLineSpacing(float to) {
  lineSpacing = to;
  Invalidate();
}

void Label::EnableTags(bool to) {
  hasTags = to;
  Invalidate();
}

void Label::SetScrollOffset(float x) {
  if (scrollOffset == x) return;
  scrollOffset = x;
  MarkDirty();
}

void Label::Invalidate() {
  MarkDirty();
  Layout::NotifyResized(*Owner());
}

void Label::Created() { ApplyStyleColor(); }

void Label::FieldsChanged() {
  ApplyStyleColor();
  Invalidate();
}

// Other code reads the visible colour from Color.
void Label::ApplyStyleColor() {
  if (Color == ::Color()) Color = Styles::Instance().FindLabelStyle(style).Color;
}

Ref<const Font> Label::UsedFont() const { return font ? font : Styles::Instance().FindLabelStyle(style).Font; }

bool Label::IsOutdated() const { return Color.r != builtColor.r || Color.g != builtColor.g || Color.b != builtColor.b; }

TextStyle Label::MakeTextStyle(float room) const {
  const LabelStyle& look = Styles::Instance().FindLabelStyle(style);
  return {.Font = font ? font : look.Font,
          .Size = (size > 0 ? size : look.Size) * look.Scale,
          .Color = {Color.r, Color.g, Color.b, 1},
          .HorizontalAlign = align.Min.x < 0.25f   ? AlignX::Left
                             : align.Min.x > 0.75f ? AlignX::Right
                                                   : AlignX::Center,
          .VerticalAlign = align.Min.y < 0.25f   ? AlignY::Bottom
                           : align.Min.y > 0.75f ? AlignY::Top
                                                 : AlignY::Middle,
          .LineSpacing = lineSpacing,
          .HasTags = hasTags,
          .WrapWidth = look.Wraps ? std::max(1.0f, room) : 0};
}

// Makes the text smaller if a word is too long for a line. Otherwise it would be broken.
static void FitLongestWord(std::string_view text, TextStyle& look) {
  // Hardly any letter is wider, relative to its size. So shorter words needn't be measured.
  constexpr float wide = 0.8f;
  // True for letters of Chinese, for example, which can be broken anywhere.
  constexpr auto hasNoSpaces = [](char byte) { return uint8_t(byte) >= 0xE0; };
  if (look.WrapWidth <= 1 || text.find('<') != text.npos || std::ranges::any_of(text, hasNoSpaces)) return;
  TextStyle single = look;
  single.WrapWidth = 0;
  float widest = 0;
  for (size_t from = 0; from < text.size();) {
    size_t end = std::min(text.find_first_of(" \n-", from), text.size());
    size_t to = end < text.size() && text[end] == '-' ? end + 1 : end;  // The hyphen belongs to the word.
    if (float(to - from) * look.Size * wide > look.WrapWidth) {
      Text word;
      word.Set(text.substr(from, to - from), single);
      widest = std::max(widest, word.Size().x);
    }
    from = end + 1;
  }
  float fitting = look.WrapWidth / widest * 0.99f;  // Words that would become tiny are broken instead.
  if (widest > look.WrapWidth && fitting >= 0.5f) look.Size *= fitting;
}

void Label::LayOut(Rect area) {
  TextStyle look = MakeTextStyle(area.width);
  FitLongestWord(text, look);
  laidOut.Set(text, look);
  if (scrollOffset) return;
  // Texts are longer in some languages than in others, and some players write more than others. A single line has to
  // fit: a name such as "WWWWWWWWWWWWWWWW" would cover what is beside it.
  constexpr float smallest = 0.5f, smallestLine = 0.3f;
  if (look.WrapWidth == 0 && area.width > 0 && laidOut.Size().x > area.width) {
    look.Size *= std::max(smallestLine, area.width / laidOut.Size().x);
    laidOut.Set(text, look);
  }
  constexpr float hardlySeen = 1.05f;
  float least = look.Size * smallest;
  while (look.WrapWidth > 0 && area.height > 0 && laidOut.Size().y > area.height * hardlySeen && look.Size > least) {
    look.Size = std::max(least, look.Size * 0.95f);
    laidOut.Set(text, look);
  }
  if (look.WrapWidth > 0 && look.HorizontalAlign == AlignX::Center) BalanceLines(look);
}

// Makes all lines similarly long: the text becomes as narrow as possible with the same number of lines.
void Label::BalanceLines(TextStyle look) {
  int lines = laidOut.LineCount();
  if (lines < 2) return;
  float wide = look.WrapWidth, narrow = wide / 2;
  for (int i = 0; i < 5; i++) {
    look.WrapWidth = (narrow + wide) / 2;
    laidOut.Set(text, look);
    (laidOut.LineCount() > lines ? narrow : wide) = look.WrapWidth;
  }
  look.WrapWidth = wide;
  laidOut.Set(text, look);
}

float Label::WidthUpTo(size_t byte) {
  TextStyle look = MakeTextStyle(0);
  auto width = [&](std::string_view of) {
    Engine::Text measured;
    measured.Set(of, look);
    return measured.Size().x;
  };
  float whole = width(text), room = Get<Rectangle>()->Size().x;
  // Measure with another letter behind it, because spaces at the end don't count otherwise.
  float upTo = width(text.substr(0, byte) + "|") - width("|");
  return whole > room && room > 0 && !scrollOffset ? upTo * std::max(0.5f, room / whole) : upTo;
}

float Label::LineStart() {
  Rect area = Get<Rectangle>()->Area();
  float whole = WidthUpTo(text.size());
  if (scrollOffset && whole > area.width) return area.x - *scrollOffset;
  return area.x + (area.width - whole) * (align.Min.x < 0.25f ? 0 : align.Min.x > 0.75f ? 1 : 0.5f);
}

float Label::LineHeight() { return MakeTextStyle(0).Size; }

Vector2 Label::PreferredSize() {
  Rect area = Get<Rectangle>()->Area();
  if (!Styles::Instance().FindLabelStyle(style).Wraps) area.width = 0;
  area.height = 0;
  LayOut(area);
  return laidOut.Size();
}

void Label::Build(Mesh& mesh, Rect area, float pixelsPerUnit) {
  builtColor = Color;
  LayOut(area);
  if (float whole = laidOut.Size().x; scrollOffset && whole > area.width) {
    area.x -= *scrollOffset;
    area.width = whole;
  }
  laidOut.AddTo(mesh, area, pixelsPerUnit, {}, material);
}

std::string Label::LinkAt(const PointerEvent& event) {
  Ref<Rectangle> rect = Get<Rectangle>();
  std::optional<Vector2> point = Canvas::ToLocal(*rect, event.Position, event.PressCamera);
  return point ? std::string(laidOut.LinkAt(*point, rect->Area())) : "";
}

}  // namespace Engine
