#include "engine/canvas/label.h"

#include <algorithm>

#include "engine/canvas/canvas.h"
#include "engine/canvas/layout.h"
#include "engine/canvas/styles.h"

namespace Engine {

constexpr float minLineScale = 0.3f;  // How small the letters of a single line may become so that it fits.

void Label::SetText(std::string_view newText) {
  if (text == newText) return;
  text = newText;
  Invalidate();
}

void Label::SetStyle(std::string newStyle) {
  style = std::move(newStyle);
  Color = {};
  ApplyStyleColor();
  Invalidate();
}

void Label::SetFont(Ref<const Font> newFont) {
  font = newFont;
  Invalidate();
}

void Label::SetLineSpacing(float newLineSpacing) {
  lineSpacing = newLineSpacing;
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

// Sets Color to the colour of the style unless the label has its own, because other code reads the visible colour from
// Color.
void Label::ApplyStyleColor() {
  if (Color == ::Color()) Color = Styles::Instance().FindLabelStyle(style).Color;
}

Ref<const Font> Label::UsedFont() const { return font ? font : Styles::Instance().FindLabelStyle(style).Font; }

bool Label::IsOutdated() const { return Color.r != builtColor.r || Color.g != builtColor.g || Color.b != builtColor.b; }

static AlignX ToAlignX(float anchor) {
  if (anchor < 0.25f) return AlignX::Left;
  return anchor > 0.75f ? AlignX::Right : AlignX::Center;
}

static AlignY ToAlignY(float anchor) {
  if (anchor < 0.25f) return AlignY::Bottom;
  return anchor > 0.75f ? AlignY::Top : AlignY::Middle;
}

TextStyle Label::MakeTextStyle(float width) const {
  const LabelStyle& labelStyle = Styles::Instance().FindLabelStyle(style);
  return {.Font = font ? font : labelStyle.Font,
          .Size = (size > 0 ? size : labelStyle.Size) * labelStyle.Scale,
          .Color = {Color.r, Color.g, Color.b, 1},
          .HorizontalAlign = ToAlignX(align.Min.x),
          .VerticalAlign = ToAlignY(align.Min.y),
          .LineSpacing = lineSpacing,
          .HasTags = hasTags,
          .WrapWidth = labelStyle.Wraps ? std::max(1.0f, width) : 0};
}

// Makes the text smaller if a word is too long for a line. Otherwise it would be broken.
static void FitLongestWord(std::string_view text, TextStyle& textStyle) {
  // Hardly any letter is wider, relative to the size of the text. So shorter words needn't be measured.
  constexpr float maxLetterWidth = 0.8f;
  // True for characters of languages such as Chinese, where a line can end almost anywhere.
  constexpr auto hasNoSpaces = [](char byte) { return uint8_t(byte) >= 0xE0; };
  if (textStyle.WrapWidth <= 1 || text.find('<') != text.npos || std::ranges::any_of(text, hasNoSpaces)) return;
  TextStyle single = textStyle;
  single.WrapWidth = 0;
  float widest = 0;
  for (size_t from = 0; from < text.size();) {
    size_t end = std::min(text.find_first_of(" \n-", from), text.size());
    size_t to = end < text.size() && text[end] == '-' ? end + 1 : end;  // The hyphen belongs to the word.
    if (float(to - from) * textStyle.Size * maxLetterWidth > textStyle.WrapWidth) {
      Text word;
      word.Set(text.substr(from, to - from), single);
      widest = std::max(widest, word.Size().x);
    }
    from = end + 1;
  }
  float scale = textStyle.WrapWidth / widest * 0.99f;  // Words that would become tiny are broken instead.
  if (widest > textStyle.WrapWidth && scale >= 0.5f) textStyle.Size *= scale;
}

void Label::LayOut(Rect area) {
  TextStyle textStyle = MakeTextStyle(area.width);
  FitLongestWord(text, textStyle);
  laidOut.Set(text, textStyle);
  if (scrollOffset) return;
  // Texts are longer in some languages than in others, and some players write more than others. A single line has to
  // fit: a name such as "WWWWWWWWWWWWWWWW" would cover what is beside it.
  constexpr float minScale = 0.5f;
  if (textStyle.WrapWidth == 0 && area.width > 0 && laidOut.Size().x > area.width) {
    textStyle.Size *= std::max(minLineScale, area.width / laidOut.Size().x);
    laidOut.Set(text, textStyle);
  }
  constexpr float tolerance = 1.05f;
  float minSize = textStyle.Size * minScale;
  while (textStyle.WrapWidth > 0 && area.height > 0 && laidOut.Size().y > area.height * tolerance &&
         textStyle.Size > minSize) {
    textStyle.Size = std::max(minSize, textStyle.Size * 0.95f);
    laidOut.Set(text, textStyle);
  }
  if (textStyle.WrapWidth > 0 && textStyle.HorizontalAlign == AlignX::Center) BalanceLines(textStyle);
}

// Makes all lines similarly long: the text becomes as narrow as possible with the same number of lines.
void Label::BalanceLines(TextStyle textStyle) {
  int lines = laidOut.LineCount();
  if (lines < 2) return;
  float widest = textStyle.WrapWidth, narrowest = widest / 2;
  for (int i = 0; i < 5; i++) {
    textStyle.WrapWidth = (narrowest + widest) / 2;
    laidOut.Set(text, textStyle);
    (laidOut.LineCount() > lines ? narrowest : widest) = textStyle.WrapWidth;
  }
  textStyle.WrapWidth = widest;
  laidOut.Set(text, textStyle);
}

float Label::WidthUpTo(size_t byte) {
  TextStyle textStyle = MakeTextStyle(0);
  auto width = [&](std::string_view part) {
    Engine::Text measured;
    measured.Set(part, textStyle);
    return measured.Size().x;
  };
  float textWidth = width(text), labelWidth = Get<Rectangle>()->Size().x;
  // Measure with another letter behind it, because spaces at the end don't count otherwise.
  float upTo = width(text.substr(0, byte) + "|") - width("|");
  bool isScaledDown = textWidth > labelWidth && labelWidth > 0 && !scrollOffset;
  return isScaledDown ? upTo * std::max(minLineScale, labelWidth / textWidth) : upTo;
}

float Label::LineStart() {
  Rect area = Get<Rectangle>()->Area();
  float textWidth = WidthUpTo(text.size());
  if (scrollOffset && textWidth > area.width) return area.x - *scrollOffset;
  AlignX horizontalAlign = ToAlignX(align.Min.x);
  if (horizontalAlign == AlignX::Left) return area.x;
  float freeWidth = area.width - textWidth;
  return area.x + (horizontalAlign == AlignX::Right ? freeWidth : freeWidth * 0.5f);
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
  if (float textWidth = laidOut.Size().x; scrollOffset && textWidth > area.width) {
    area.x -= *scrollOffset;
    area.width = textWidth;
  }
  laidOut.AddTo(mesh, area, pixelsPerUnit, {}, material);
}

std::string Label::LinkAt(const PointerEvent& event) {
  Ref<Rectangle> rect = Get<Rectangle>();
  std::optional<Vector2> point = Canvas::ToLocal(*rect, event.Position, event.PressCamera);
  return point ? std::string(laidOut.LinkAt(*point, rect->Area())) : "";
}

}  // namespace Engine
