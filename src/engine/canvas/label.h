#pragma once

#include <optional>
#include <string>

#include "engine/canvas/graphic.h"
#include "engine/canvas/pointer.h"
#include "engine/draw/text.h"

namespace Engine {

// Text on a canvas. Its style, such as "title" or "body ink", provides the default font, size and colour.
class Label : public Graphic {
public:
  Label() { CatchesTouches = false; }

  const std::string& Text() const { return text; }
  void SetText(std::string_view newText);
  void SetStyle(std::string newStyle);
  void SetFont(Ref<const Font> newFont);
  Ref<const Font> UsedFont() const;  // The label's own font, or that of its style.
  void SetLineSpacing(float newLineSpacing);
  void EnableTags(bool isEnabled);   // Disable tags such as <b> in text from players.
  Vector2 PreferredSize() override;  // The space that the text needs.
  float WidthUpTo(size_t byte);      // The width of the text before this byte. Used by text fields to place the caret.
  float LineStart();                 // The x position of the start of the text, in local coordinates.
  float LineHeight();
  std::string LinkAt(const PointerEvent& event);  // Returns the <link> that was tapped, or "".
  // For text fields: text that is too long is scrolled to the left by this distance instead of being shrunk.
  void SetScrollOffset(float offset);

  FIELDS(Color, Named("Touch", CatchesTouches), Named("Material", material), Named("Text", text), Named("Style", style),
         Named("Font", font), Named("Size", size), Named("Align", align), Named("LineSpacing", lineSpacing),
         Named("Tags", hasTags))

  void Created() override;
  void FieldsChanged() override;

protected:
  void Build(Mesh& mesh, Rect area, float pixelsPerUnit) override;
  ::Color Tint() const override { return {1, 1, 1, Color.a}; }
  bool IsOutdated() const override;

private:
  TextStyle MakeTextStyle(float width) const;
  void LayOutText(Rect area);
  void ShrinkToWidth(float width, TextStyle& textStyle);
  void ShrinkToHeight(float height, TextStyle& textStyle);
  void BalanceLines(TextStyle textStyle);
  void Invalidate();
  void ApplyStyleColor();

  std::string text;
  std::string style = "body";
  Ref<const Font> font;  // Null for the style's font.
  float size = 0;        // 0 for the style's size.
  Anchors align;
  float lineSpacing = 1;
  bool hasTags = true;
  std::optional<float> scrollOffset;
  Engine::Text textLayout;
  ::Color builtColor;
};

}  // namespace Engine
