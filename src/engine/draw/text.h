#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/font.h"
#include "engine/draw/mesh.h"

namespace Engine {

enum class AlignX { Left, Center, Right };
enum class AlignY { Top, Middle, Bottom };
ENUM_NAMES(AlignX, Left, Center, Right)
ENUM_NAMES(AlignY, Top, Middle, Bottom)

struct TextStyle {
  Ref<const Engine::Font> Font;
  float Size = 32;
  ::Color Color;
  AlignX HorizontalAlign = AlignX::Center;
  AlignY VerticalAlign = AlignY::Middle;
  float LineSpacing = 1;
  bool HasTags = true;  // Not for what strangers write.
  float WrapWidth = 0;  // 0 breaks lines only where the text says so.
  bool operator==(const TextStyle&) const = default;
};

// A text in any language, laid out. It understands <size=40>, <size=150%>, <color=#ffcc00>, <color=white>, <#ffcc00>,
// <b>, <i>, <s>, <sprite name="coin"> and <link="...">, in any letter case, quoted or not, closed or not. What looks
// like a tag but is none stays as it is.
class Text {
public:
  // False when it was laid out just so already.
  bool Set(std::string_view text, const TextStyle& style);

  Vector2 Size() const { return size; }  // What it wants to have.
  int LineCount() const { return int(lines.size()); }
  std::string PlainText() const;  // Without tags.
  static bool CanDraw(std::string_view letter, const Font& font);

  // Within `area`, crisp at so many pixels a unit. Outlines come first, so that no letter covers its neighbour.
  void AddTo(Mesh& mesh, Rect area, float pixelsPerUnit, Color tint = {}, Mesh::MaterialRef material = nullptr) const;
  // The link under a point of the same area, or "".
  std::string_view LinkAt(Vector2 point, Rect area) const;

  // Languages share letters, but don't draw them all alike: "zh_CN" and "ja", for instance. Texts that are laid out
  // from now on go by this one.
  static inline std::string Language;

  // Where <sprite name="..."> finds its pictures.
  static inline std::function<Ref<const Sprite>(std::string_view name)> FindSprite;

private:
  struct ShapedGlyph {
    uint32_t Glyph = 0;
    float X = 0, Y = 0;  // On its line.
    float Advance = 0;
    int StyleIndex = 0;  // Which of the marks applies.
    int Cluster = 0;
  };
  struct CharStyle {
    float Size = 0;
    ::Color Color;
    bool IsColored = false, IsBold = false, IsItalic = false, IsStruck = false;
    Ref<const Engine::Sprite> Sprite;
    int Link = -1;
    Font::Face* Face = nullptr;
    bool operator==(const CharStyle&) const = default;
  };
  struct Line {
    size_t First = 0, End = 0;  // Of the letters.
    float Width = 0, Y = 0;     // Y is below the first line's.
  };
  struct LineSpan {
    size_t First, End;  // Of the plain text.
    float Width;
  };
  struct Run;

  void Parse(std::string_view text);
  void LayOut();
  std::vector<Run> MakeRuns();
  void Shape(Run& run, Font::Face& face, int mark);
  std::vector<LineSpan> BreakLines(const std::vector<float>& advances) const;
  float AddLine(const LineSpan& piece, const std::vector<Run>& runs);
  Vector2 Start(const Line& line, Rect area) const;
  void AddGlyph(Mesh& mesh, const ShapedGlyph& letter, Vector2 pen, bool isOutline, float pixelsPerUnit, Color tint,
                Mesh::MaterialRef material) const;

  std::string source;
  TextStyle style;
  bool isSet = false;
  std::u32string plain;
  std::vector<CharStyle> charStyles;
  std::vector<int> styleIndices;  // For each of the plain letters.
  std::vector<std::string> links;
  std::vector<ShapedGlyph> letters;  // From left to right within their line.
  std::vector<Line> lines;
  Vector2 size;
};

}  // namespace Engine
