#pragma once

#include <optional>
#include <string>

#include "engine/canvas/graphic.h"
#include "engine/canvas/pointer.h"
#include "engine/draw/text.h"

namespace Engine {

// A text on the canvas. Its style names a kind of letters and their colour, such as "title" or "body ink".
class Label : public Graphic {
public:
  Label() { CatchesTouches = false; }

  const std::string& Text() const { return text; }
  void SetText(std::string_view to);
  void SetStyle(std::string to);
  void SetFont(Ref<const Font> to);
  Ref<const Font> UsedFont() const;  // The style's, if it wasn't given one.
  void SetLineSpacing(float to);
  void EnableTags(bool to);          // Off for what strangers write.
  Vector2 PreferredSize() override;  // What the text would like to have.
  float WidthUpTo(size_t byte);      // For carets: of the first letters...
  float LineStart();                 // ... and where they begin.
  float LineHeight();
  std::string LinkAt(const PointerEvent& event);  // The <link> under a finger, or "".
  // For what somebody is writing: the letters keep their size, and so much of a longer text lies before the rectangle.
  void SetScrollOffset(float x);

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
  TextStyle MakeTextStyle(float room) const;
  void LayOut(Rect area);
  void BalanceLines(TextStyle look);
  void Invalidate();
  void ApplyStyleColor();

  std::string text;
  std::string style = "body";
  Ref<const Font> font;  // None is the style's.
  float size = 0;        // 0 is the style's.
  Anchors align;
  float lineSpacing = 1;
  bool hasTags = true;
  std::optional<float> scrollOffset;
  Engine::Text laidOut;
  ::Color builtColor;
};

}  // namespace Engine
