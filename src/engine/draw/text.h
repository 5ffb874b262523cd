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
  // Whether tags such as <b> have an effect. Turn this off for text written by other players.
  bool HasTags = true;
  float WrapWidth = 0;  // 0 to break lines only at line feeds.
  bool operator==(const TextStyle&) const = default;
};

// Lays out text in any language. Supports the tags <size=40>, <size=150%>, <color=#ffcc00>, <color=white>, <#ffcc00>,
// <b>, <i>, <s>, <sprite name="coin"> and <link="...">, in upper or lower case, with or without quotes and closing
// tags. Unknown tags are shown as text.
class Text {
public:
  // Lays out the text. Returns false if the same text is already laid out in this style.
  bool Set(std::string_view text, const TextStyle& style);

  Vector2 Size() const { return size; }  // The space that the text takes up.
  int LineCount() const { return int(lines.size()); }
  std::string PlainText() const;  // Returns the text without tags.
  static bool CanDraw(std::string_view character, const Font& font);

  // Adds the text to a mesh, aligned within `area` and rasterised for a scale of `pixelsPerUnit`. All outlines are
  // behind all letters, so that no outline covers a neighbouring letter.
  void AddTo(Mesh& mesh, Rect area, float pixelsPerUnit, Color tint = {}, Mesh::MaterialRef material = nullptr) const;
  // Returns the link at this point, or "". Pass the same `area` as to AddTo.
  std::string_view LinkAt(Vector2 point, Rect area) const;

  // The language of all text, such as "ja". The same character can look different in Chinese and in Japanese. Changing
  // the language doesn't affect text that is already laid out.
  static inline std::string Language;

  // Finds the images for <sprite name="...">.
  static inline std::function<Ref<const Sprite>(std::string_view name)> FindSprite;

private:
  struct ShapedGlyph {
    uint32_t Glyph = 0;
    float X = 0, Y = 0;  // Position in its line.
    float Advance = 0;
    int StyleIndex = 0;  // Index in `charStyles`.
    // Index in `characters` of the first character that the glyph represents.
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
    size_t First = 0, End = 0;  // Indices in `glyphs`.
    float Width = 0, Y = 0;     // Y is the distance from the first line, downwards.
  };
  struct LineSpan {
    size_t First, End;  // Indices in `characters`.
    float Width;
  };
  struct Run;

  void ParseText(std::string_view text);
  void LayOutLines();
  std::vector<Run> MakeRuns();
  void ShapeRun(Run& run, Font::Face& face, int styleIndex);
  std::vector<LineSpan> BreakLines(const std::vector<float>& advances) const;
  float AddLine(const LineSpan& span, const std::vector<Run>& runs);
  Vector2 LineOrigin(const Line& line, Rect area) const;
  void AddGlyph(Mesh& mesh, const ShapedGlyph& glyph, Vector2 pen, bool isOutline, float pixelsPerUnit, Color tint,
                Mesh::MaterialRef material) const;

  std::string source;
  TextStyle style;
  bool isSet = false;
  std::u32string characters;
  std::vector<CharStyle> charStyles;
  std::vector<int> styleIndices;  // For each character, the index of its style in `charStyles`.
  std::vector<std::string> links;
  std::vector<ShapedGlyph> glyphs;  // Ordered from left to right within each line.
  std::vector<Line> lines;
  Vector2 size;
};

}  // namespace Engine
