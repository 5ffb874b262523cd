#include "engine/canvas/label.h"

#include <algorithm>

#include "engine/canvas/canvas.h"
#include "engine/canvas/layout.h"
#include "engine/canvas/styles.h"

namespace Engine {

constexpr float minLineScale = 0.3f;  // The minimum scale of a single line that is shrunk to fit.

void Label::SetText(std::string_view newText) {
  if (text == newText) return;
  text = newText;
  Invalidate();
}

void Label::SetStyle(std::string newStyle) {
  style = std::move(newStyle);
  Color = {};  // Forget the colour of the old style. Otherwise, ApplyStyleColor would keep it.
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

void Label::EnableTags(bool isEnabled) {
  hasTags = isEnabled;
  Invalidate();
}

void Label::SetScrollOffset(float offset) {
  if (scrollOffset == offset) return;
  scrollOffset = offset;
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

// Sets Color to the style's colour unless the label has a colour of its own. Other code relies on Color being the
// visible colour.
void Label::ApplyStyleColor() {
  if (Color == ::Color()) Color = Styles::Instance().FindLabelStyle(style).Color;
}

Ref<const Font> Label::UsedFont() const { return font ? font : Styles::Instance().FindLabelStyle(style).Font; }

// A changed colour requires a new mesh, but a changed alpha doesn't, because Tint applies it to the finished mesh.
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
  // The colour is opaque, because Tint applies the alpha later. That way, fading text doesn't need a new layout.
  return {.Font = font ? font : labelStyle.Font,
          .Size = (size > 0 ? size : labelStyle.Size) * labelStyle.Scale,
          .Color = {Color.r, Color.g, Color.b, 1},
          .HorizontalAlign = ToAlignX(align.Min.x),
          .VerticalAlign = ToAlignY(align.Min.y),
          .LineSpacing = lineSpacing,
          .HasTags = hasTags,
          .WrapWidth = labelStyle.Wraps ? std::max(1.0f, width) : 0};
}

// Shrinks the text if a word is too long for a line, because the word would otherwise be broken.
static void ShrinkForLongestWord(std::string_view text, TextStyle& textStyle) {
  // Relative to the font size. Hardly any letter is wider, so words that would fit even if all their letters had this
  // width don't have to be measured.
  constexpr float maxLetterWidth = 0.8f;
  // True for the first byte of characters from languages such as Chinese, where a line can end almost anywhere.
  // Excludes the byte 0xE2, because characters that begin with it, such as “ and €, are used in all languages.
  constexpr auto hasNoSpaces = [](char byte) { return uint8_t(byte) >= 0xE0 && uint8_t(byte) != 0xE2; };
  const bool hasWidth = textStyle.WrapWidth > 1;  // MakeTextStyle replaces an unknown width with 1.
  const bool hasTags = text.find('<') != text.npos;
  if (!hasWidth || hasTags || std::ranges::any_of(text, hasNoSpaces)) return;
  TextStyle unwrappedStyle = textStyle;
  unwrappedStyle.WrapWidth = 0;
  float widestWord = 0;
  for (size_t wordStart = 0; wordStart < text.size();) {
    size_t separator = std::min(text.find_first_of(" \n-", wordStart), text.size());
    bool isHyphen = separator < text.size() && text[separator] == '-';
    size_t wordEnd = isHyphen ? separator + 1 : separator;  // The hyphen belongs to the word.
    std::string_view word = text.substr(wordStart, wordEnd - wordStart);
    if (float(word.size()) * textStyle.Size * maxLetterWidth > textStyle.WrapWidth) {
      Text wordLayout;
      wordLayout.Set(word, unwrappedStyle);
      widestWord = std::max(widestWord, wordLayout.Size().x);
    }
    wordStart = separator + 1;
  }
  if (widestWord <= textStyle.WrapWidth) return;
  float scale = textStyle.WrapWidth / widestWord * 0.99f;  // Slightly less, to tolerate rounding errors.
  if (scale >= 0.5f) textStyle.Size *= scale;              // Words that would become tiny are broken instead.
}

void Label::LayOutText(Rect area) {
  TextStyle textStyle = MakeTextStyle(area.width);
  ShrinkForLongestWord(text, textStyle);
  textLayout.Set(text, textStyle);
  if (scrollOffset) return;  // Text fields scroll long text instead of shrinking it.
  if (textStyle.WrapWidth == 0) {
    ShrinkToWidth(area.width, textStyle);
  } else {
    ShrinkToHeight(area.height, textStyle);
    if (textStyle.HorizontalAlign == AlignX::Center) BalanceLines(textStyle);
  }
}

// Shrinks a single line if it is too wide. Otherwise, long translations and player names such as "WWWWWWWWWWWWWWWW"
// would cover whatever is next to them.
void Label::ShrinkToWidth(float width, TextStyle& textStyle) {
  float textWidth = textLayout.Size().x;
  if (width <= 0 || textWidth <= width) return;
  textStyle.Size *= std::max(minLineScale, width / textWidth);
  textLayout.Set(text, textStyle);
}

void Label::ShrinkToHeight(float height, TextStyle& textStyle) {
  constexpr float minScale = 0.5f, tolerance = 1.05f;
  float minSize = textStyle.Size * minScale;
  while (height > 0 && textLayout.Size().y > height * tolerance && textStyle.Size > minSize) {
    textStyle.Size = std::max(minSize, textStyle.Size * 0.95f);
    textLayout.Set(text, textStyle);
  }
}

// Balances the lengths of the lines: makes the text as narrow as possible without adding a line.
void Label::BalanceLines(TextStyle textStyle) {
  int lineCount = textLayout.LineCount();
  if (lineCount < 2) return;
  float widest = textStyle.WrapWidth, narrowest = widest / 2;
  for (int i = 0; i < 5; i++) {  // A binary search that finds the width to within 2%.
    textStyle.WrapWidth = (narrowest + widest) / 2;
    textLayout.Set(text, textStyle);
    bool isTooNarrow = textLayout.LineCount() > lineCount;
    if (isTooNarrow) narrowest = textStyle.WrapWidth;
    else widest = textStyle.WrapWidth;
  }
  textStyle.WrapWidth = widest;
  textLayout.Set(text, textStyle);
}

float Label::WidthUpTo(size_t byte) {
  TextStyle textStyle = MakeTextStyle(0);
  auto measure = [&](std::string_view measuredText) {
    Engine::Text layout;
    layout.Set(measuredText, textStyle);
    return layout.Size().x;
  };
  float textWidth = measure(text), labelWidth = Get<Rectangle>()->Size().x;
  // Measure with a visible character at the end, because trailing spaces have no width.
  float widthBefore = measure(text.substr(0, byte) + "|") - measure("|");
  // Whether ShrinkToWidth has shrunk the text.
  bool isScaledDown = textWidth > labelWidth && labelWidth > 0 && !scrollOffset;
  return isScaledDown ? widthBefore * std::max(minLineScale, labelWidth / textWidth) : widthBefore;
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
  // With a width or height of 0, the text isn't shrunk to fit. The width is only needed to wrap lines.
  if (!Styles::Instance().FindLabelStyle(style).Wraps) area.width = 0;
  area.height = 0;
  LayOutText(area);
  return textLayout.Size();
}

void Label::Build(Mesh& mesh, Rect area, float pixelsPerUnit) {
  builtColor = Color;
  LayOutText(area);
  if (float textWidth = textLayout.Size().x; scrollOffset && textWidth > area.width) {
    area.x -= *scrollOffset;
    area.width = textWidth;
  }
  textLayout.AddTo(mesh, area, pixelsPerUnit, /*tint*/ {}, material);
}

std::string Label::LinkAt(const PointerEvent& event) {
  Ref<Rectangle> rect = Get<Rectangle>();
  std::optional<Vector2> point = Canvas::ToLocal(*rect, event.Position, event.PressCamera);
  return point ? std::string(textLayout.LinkAt(*point, rect->Area())) : "";
}

}  // namespace Engine
