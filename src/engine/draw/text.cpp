#include "engine/draw/text.h"

#include <fribidi.h>
#include <linebreak.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>
#include <span>

#include "base/text.h"
#include "engine/draw/embossed_font.h"
#include "engine/draw/face.h"

namespace Engine {
namespace {

constexpr char32_t spriteCharacter = 0xFFFC;
constexpr float spriteHeight = 1.1f;  // The height of images in the text, relative to the font size.

// Decodes the character at `position` and moves `position` to the next one. Returns U+FFFD for invalid bytes.
char32_t DecodeUtf8(std::string_view text, size_t& position) {
  auto byteAt = [&](size_t i) { return i < text.size() ? uint8_t(text[i]) : 0u; };
  unsigned firstByte = byteAt(position++);
  if (firstByte < 0x80) return firstByte;
  if (firstByte < 0xC2 || firstByte >= 0xF5) return 0xFFFD;  // Not the first byte of a character.
  int moreBytes = 1;
  if (firstByte >= 0xE0) moreBytes = 2;
  if (firstByte >= 0xF0) moreBytes = 3;
  char32_t character = firstByte & (0x3Fu >> moreBytes);  // Without the bits that contain the length.
  for (int i = 0; i < moreBytes; ++i) {
    if ((byteAt(position) & 0xC0) != 0x80) return 0xFFFD;
    character = character << 6 | (byteAt(position++) & 0x3F);
  }
  return character;
}

struct Tag {
  std::string Name;        // In lower case.
  std::string_view Value;  // Without quotes.
  bool IsClosing = false;
};

// Reads a tag without its angle brackets, such as `size=40` or `/b`. Returns nullopt if it isn't valid.
std::optional<Tag> ReadTag(std::string_view text) {
  Tag tag;
  if (text.starts_with('/')) {
    tag.IsClosing = true;
    text.remove_prefix(1);
  }
  size_t nameEnd = text.find_first_of("= ");
  tag.Name = Extensions::ToLower(text.substr(0, nameEnd));
  if (tag.Name.starts_with('#')) {
    tag.Value = text;
    tag.Name = "color";
    return tag;
  }
  if (tag.Name == "sprite") {
    // Such as <sprite name="coin">.
    size_t nameStart = Extensions::ToLower(text).find("name=");
    if (nameStart == std::string::npos) return {};
    tag.Value = text.substr(nameStart + std::string_view("name=").size());
  } else if (nameEnd != std::string_view::npos) {
    if (text[nameEnd] != '=') return {};
    tag.Value = text.substr(nameEnd + 1);
  }
  if (tag.Value.starts_with('"')) {
    tag.Value.remove_prefix(1);
    tag.Value = tag.Value.substr(0, tag.Value.find('"'));
  }
  return tag;
}

// True for the letters of Hebrew, Arabic and related scripts, including their presentation forms.
bool IsRightToLeft(char32_t c) {
  return (c >= 0x590 && c < 0x900) || (c >= 0xFB1D && c < 0xFE00) || (c >= 0xFE70 && c < 0xFEFF);
}

// Returns whether a character is white space, including the ideographic space and the zero-width space.
bool IsBlank(char32_t c) { return c == ' ' || c == '\n' || c == 0x3000 || c == 0x200B; }

}  // namespace

bool Text::CanDraw(std::string_view character, const Font& font) {
  size_t position = 0;
  char32_t codePoint = DecodeUtf8(character, position);
  Font::Face* face = font.FaceFor(codePoint, nullptr);
  return face && face->Has(codePoint);
}

bool Text::Set(std::string_view text, const TextStyle& newStyle) {
  if (isSet && text == source && newStyle == style) return false;
  source = text;
  style = newStyle;
  isSet = true;
  glyphs.clear();
  lines.clear();
  size = {};
  if (!style.Font) return true;
  ParseText(source);
  LayOutLines();
  return true;
}

std::string Text::PlainText() const {
  std::string text;
  for (char32_t c : characters) {
    if (c < 0x80) {
      text += char(c);
      continue;
    }
    int moreBytes = 1;
    if (c >= 0x800) moreBytes = 2;
    if (c >= 0x10000) moreBytes = 3;
    unsigned lengthBits = 0xFF00u >> (moreBytes + 1) & 0xFF;  // One set bit for each byte of the character.
    text += char(lengthBits | c >> (6 * moreBytes));
    while (moreBytes-- > 0) text += char(0x80 | (c >> (6 * moreBytes) & 0x3F));
  }
  return text;
}

void Text::ParseText(std::string_view text) {
  characters.clear();
  charStyles.clear();
  styleIndices.clear();
  links.clear();

  // Stacks holding the values of open tags. The last entry belongs to the innermost tag, and the first one applies
  // outside all tags.
  std::vector<float> sizes = {style.Size};
  std::vector<Color> colors = {{}};
  std::vector<int> openLinks = {-1};
  int bold = 0, italic = 0, strikeThrough = 0;
  auto addCharacter = [&](char32_t character, Ref<const Sprite> sprite) {
    CharStyle charStyle{.Size = sizes.back(),
                        .Color = colors.back(),
                        .IsColored = colors.size() > 1,
                        .IsBold = bold > 0,
                        .IsItalic = italic > 0,
                        .IsStruck = strikeThrough > 0,
                        .Sprite = sprite,
                        .Link = openLinks.back()};
    if (charStyles.empty() || charStyles.back() != charStyle) charStyles.push_back(charStyle);
    characters += character;
    styleIndices.push_back(int(charStyles.size()) - 1);
  };

  // Returns false if the tag isn't valid and has to be shown as text.
  auto applyTag = [&](const Tag& tag) {
    auto closeTag = [](auto& stack) {
      if (stack.size() > 1) stack.pop_back();
    };
    if (tag.Name == "b") bold = std::max(0, bold + (tag.IsClosing ? -1 : 1));
    else if (tag.Name == "i") italic = std::max(0, italic + (tag.IsClosing ? -1 : 1));
    else if (tag.Name == "s") strikeThrough = std::max(0, strikeThrough + (tag.IsClosing ? -1 : 1));
    else if (tag.Name == "size" && tag.IsClosing) closeTag(sizes);
    else if (tag.Name == "color" && tag.IsClosing) closeTag(colors);
    else if (tag.Name == "link" && tag.IsClosing) closeTag(openLinks);
    else if (tag.Name == "size") {
      float value = 0;
      auto [rest, error] = std::from_chars(tag.Value.data(), tag.Value.data() + tag.Value.size(), value);
      if (error != std::errc() || !(value > 0)) return false;
      if (rest != tag.Value.data() + tag.Value.size() && *rest == '%') value *= style.Size / 100;
      sizes.push_back(std::min(value, 1000.f));
    } else if (tag.Name == "color") {
      Color color;
      if (!Color::Parse(tag.Value, color)) return false;
      colors.push_back(color);
    } else if (tag.Name == "link") {
      openLinks.push_back(int(links.size()));
      links.emplace_back(tag.Value);
    } else if (tag.Name == "sprite") {
      Ref<const Sprite> sprite = FindSprite ? FindSprite(tag.Value) : nullptr;
      if (sprite) addCharacter(spriteCharacter, sprite);
    } else {
      return false;
    }
    return true;
  };

  constexpr size_t maxTagLength = 200;
  for (size_t position = 0; position < text.size();) {
    if (text[position] == '<' && style.HasTags) {
      size_t end = text.find('>', position);
      if (end != std::string_view::npos && end - position < maxTagLength) {
        auto tag = ReadTag(text.substr(position + 1, end - position - 1));
        if (tag && applyTag(*tag)) {
          position = end + 1;
          continue;
        }
      }
    }
    char32_t character = DecodeUtf8(text, position);
    if (character != '\r') addCharacter(character, nullptr);
  }
}

// Consecutive characters with the same style, font file and direction.
struct Text::Run {
  size_t First, End;  // Indices in `characters`.
  int Level;          // The bidirectional embedding level: odd for right-to-left text.
  std::vector<ShapedGlyph> Glyphs;
};

// Sets `lines`, `glyphs` and `size`.
void Text::LayOutLines() {
  if (characters.empty()) return;
  std::vector<Run> runs = MakeRuns();
  std::vector<float> characterWidths(characters.size());
  for (const Run& run : runs) {
    for (const ShapedGlyph& glyph : run.Glyphs) characterWidths[size_t(glyph.Cluster)] += glyph.Advance;
  }

  // Relative to the font size.
  const float letterHeight = style.Font->Ascent + style.Font->Descent;
  const float lineHeight = letterHeight * style.LineSpacing;
  float firstLineHeight = 0, y = 0;  // `y` is the distance of the current line from the first one.
  for (const LineSpan& span : BreakLines(characterWidths)) {
    size_t firstGlyph = glyphs.size();
    float maxSize = AddLine(span, runs);
    if (lines.empty()) firstLineHeight = maxSize * letterHeight;
    else y += maxSize * lineHeight;
    lines.push_back({.First = firstGlyph, .End = glyphs.size(), .Width = span.Width, .Y = y});
    size.x = std::max(size.x, span.Width);
  }
  size.y = firstLineHeight + y;
}

// Divides the text into runs of characters with the same style, font file and direction. Each run is shaped as a whole.
std::vector<Text::Run> Text::MakeRuns() {
  size_t count = characters.size();
  // The bidirectional embedding levels: even for left-to-right text, odd for right-to-left text.
  std::vector<FriBidiLevel> levels(count, 0);
  if (std::any_of(characters.begin(), characters.end(), IsRightToLeft)) {
    std::vector<FriBidiCharType> types(count);
    static_assert(sizeof(FriBidiChar) == sizeof(char32_t));
    fribidi_get_bidi_types(reinterpret_cast<const FriBidiChar*>(characters.data()), int(count), types.data());
    FriBidiParType direction = FRIBIDI_PAR_ON;
    bool isValid = fribidi_get_par_embedding_levels(types.data(), int(count), &direction, levels.data());
    if (!isValid) std::fill(levels.begin(), levels.end(), FriBidiLevel(0));
  }

  std::vector<Run> runs;
  Font::Face* mainFace = style.Font->FaceFor(' ', nullptr);
  for (size_t first = 0; first < count;) {
    Run& run = runs.emplace_back(Run{first, first + 1, levels[first], {}});
    int styleIndex = styleIndices[first];
    const CharStyle& charStyle = charStyles[size_t(styleIndex)];
    if (charStyle.Sprite) {
      float width = charStyle.Sprite->Area.width / charStyle.Sprite->Area.height * charStyle.Size * spriteHeight;
      run.Glyphs.push_back({.Advance = width, .StyleIndex = styleIndex, .Cluster = int(first)});
    } else if (characters[first] != '\n') {
      Font::Face* face = style.Font->FaceFor(characters[first], mainFace);
      auto belongsToRun = [&](size_t i) {
        if (styleIndices[i] != styleIndex || levels[i] != levels[first] || characters[i] == '\n') return false;
        return IsBlank(characters[i]) || style.Font->FaceFor(characters[i], face) == face;
      };
      while (run.End < count && belongsToRun(run.End)) ++run.End;
      ShapeRun(run, *face, styleIndex);
    }
    first = run.End;
  }
  return runs;
}

// Shapes a run: finds the glyphs for its characters, and their positions.
void Text::ShapeRun(Run& run, Font::Face& face, int styleIndex) {
  // If the style is already used with another font file, copy it for this one.
  if (charStyles[size_t(styleIndex)].Face && charStyles[size_t(styleIndex)].Face != &face) {
    charStyles.push_back(charStyles[size_t(styleIndex)]);
    styleIndex = int(charStyles.size()) - 1;
  }
  charStyles[size_t(styleIndex)].Face = &face;
  const bool isRightToLeft = run.Level % 2 != 0;

  static hb_buffer_t* buffer = hb_buffer_create();
  hb_buffer_clear_contents(buffer);
  static_assert(sizeof(uint32_t) == sizeof(char32_t));
  hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(characters.data()), int(characters.size()),
                      unsigned(run.First), int(run.End - run.First));
  if (!Language.empty()) hb_buffer_set_language(buffer, hb_language_from_string(Language.c_str(), -1));
  hb_buffer_guess_segment_properties(buffer);
  hb_buffer_set_direction(buffer, isRightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
  hb_shape(face.shaper, buffer, nullptr, 0);

  unsigned count = 0;
  const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
  float size = charStyles[size_t(styleIndex)].Size, scale = size / face.UnitsPerEm;
  // Right-to-left scripts may join their letters, so there must be no gaps.
  float spacing = isRightToLeft ? 0 : style.Font->Style.Spacing * size;
  for (unsigned i = 0; i < count; ++i) {
    run.Glyphs.push_back({glyphs[i].codepoint, float(positions[i].x_offset) * scale,
                          float(positions[i].y_offset) * scale, float(positions[i].x_advance) * scale + spacing,
                          styleIndex, int(glyphs[i].cluster)});
  }
}

// Divides the text into lines. A line ends at a line feed, or at the last permitted line break before it exceeds the
// wrap width.
std::vector<Text::LineSpan> Text::BreakLines(const std::vector<float>& advances) const {
  [[maybe_unused]] static const bool isInitialized = [] {
    init_linebreak();
    return true;
  }();
  std::vector<char> breaks(characters.size());
  static_assert(sizeof(utf32_t) == sizeof(char32_t));
  set_linebreaks_utf32(reinterpret_cast<const utf32_t*>(characters.data()), characters.size(), "", breaks.data());

  std::vector<LineSpan> spans;
  size_t first = 0;
  float width = 0, visibleWidth = 0;  // Of the current line, with and without trailing blanks.
  struct {
    size_t NextLineStart = 0;
    float Width = 0, VisibleWidth = 0;
  } lastBreak;
  for (size_t i = 0; i < characters.size(); ++i) {
    if (characters[i] == '\n') {
      spans.push_back({first, i, visibleWidth});
      first = i + 1;
      width = visibleWidth = 0;
      continue;
    }
    width += advances[i];
    if (!IsBlank(characters[i])) visibleWidth = width;
    if (style.WrapWidth > 0 && visibleWidth > style.WrapWidth + 0.01f && i > first) {
      // If lastBreak belongs to an earlier line, this line is a single word that is too long: break it here.
      if (lastBreak.NextLineStart <= first) lastBreak = {i, width - advances[i], visibleWidth - advances[i]};
      spans.push_back({first, lastBreak.NextLineStart, lastBreak.VisibleWidth});
      first = lastBreak.NextLineStart;
      width -= lastBreak.Width;  // Leaves the width of the characters that move to the next line.
      visibleWidth = width;
    }
    if (breaks[i] == LINEBREAK_ALLOWBREAK) lastBreak = {i + 1, width, visibleWidth};
  }
  spans.push_back({first, characters.size(), visibleWidth});
  return spans;
}

// Adds the glyphs of a line in visual order. Returns the largest font size.
float Text::AddLine(const LineSpan& span, const std::vector<Run>& runs) {
  std::vector<const Run*> visibleOrder;
  int maxLevel = 0;
  for (const Run& run : runs) {
    if (run.First >= span.End || run.End <= span.First) continue;
    visibleOrder.push_back(&run);
    maxLevel = std::max(maxLevel, run.Level);
  }
  for (int level = maxLevel; level > 0; --level) {  // Reverse the runs that are read from right to left.
    for (auto first = visibleOrder.begin(); first != visibleOrder.end();) {
      first = std::find_if(first, visibleOrder.end(), [&](const Run* run) { return run->Level >= level; });
      auto end = std::find_if(first, visibleOrder.end(), [&](const Run* run) { return run->Level < level; });
      std::reverse(first, end);
      first = end;
    }
  }

  float x = 0, maxSize = 0;
  for (const Run* run : visibleOrder) {
    for (ShapedGlyph glyph : run->Glyphs) {
      if (size_t(glyph.Cluster) < span.First || size_t(glyph.Cluster) >= span.End) continue;
      glyph.X += x;
      x += glyph.Advance;
      maxSize = std::max(maxSize, charStyles[size_t(glyph.StyleIndex)].Size);
      glyphs.push_back(glyph);
    }
  }
  return maxSize > 0 ? maxSize : style.Size;
}

Vector2 Text::LineOrigin(const Line& line, Rect area) const {
  float freeWidth = area.width - line.Width, x = 0;
  if (style.HorizontalAlign == AlignX::Center) x = freeWidth / 2;
  if (style.HorizontalAlign == AlignX::Right) x = freeWidth;

  const Font& font = *style.Font;
  // `firstLineY` is the height of the first baseline above the lower edge of the area. Line::Y is measured downwards
  // from there.
  float lastLineY = lines.back().Y, firstLineY = 0;
  switch (style.VerticalAlign) {
    case AlignY::Top:
      // `size.y - lastLineY` is the height of the first line.
      firstLineY = area.height - (size.y - lastLineY) * font.Ascent / (font.Ascent + font.Descent);
      break;
    // Centres the capital letters.
    case AlignY::Middle: firstLineY = (area.height + lastLineY - style.Size * font.CapHeight) / 2; break;
    case AlignY::Bottom: firstLineY = lastLineY + style.Size * font.Descent; break;
  }
  return {area.x + x, area.y + firstLineY - line.Y};
}

// Removes the part of an image that is below `cutY`. The corners are lower left, lower right, upper right, upper left.
static void CutBelow(std::span<Vertex> corners, float cutY) {
  for (size_t i : {0u, 1u}) {
    const Vertex& above = corners[3 - i];
    Vertex& below = corners[i];
    float fraction = std::clamp((cutY - below.Position.y) / (above.Position.y - below.Position.y), 0.f, 1.f);
    below.Position = below.Position + (above.Position - below.Position) * fraction;
    below.Uv = below.Uv + (above.Uv - below.Uv) * fraction;
  }
}

// Keeps only the part of a letter that is above `cutY`, and blends its colour with `light`, most strongly at the top.
static void CutToHighlight(std::span<Vertex> corners, float cutY, Color light) {
  constexpr float lowerShare = 0.62f, upperShare = 0.95f;
  CutBelow(corners, cutY);
  for (size_t i = 0; i < 4; ++i) {
    float share = i < 2 ? lowerShare : upperShare;
    Color& color = corners[i].Color;
    color = {color.r + (light.r - color.r) * share, color.g + (light.g - color.g) * share,
             color.b + (light.b - color.b) * share, color.a};
  }
}

void Text::AddTo(Mesh& mesh, Rect area, float pixelsPerUnit, Color tint, Mesh::MaterialRef material) const {
  if (!style.Font || lines.empty()) return;
  const auto* embossed = dynamic_cast<const EmbossedFont*>(&*style.Font);
  // Each layer is drawn for the whole text before the next one. Only embossed letters have the layers Edge (a copy of
  // the letter in another colour, slightly further down) and Light (a highlight on its upper half).
  enum Layer { Outline, Edge, Face, Light };
  for (Layer layer : {Outline, Edge, Face, Light}) {
    if (layer == Outline && style.Font->Style.Outline == 0) continue;
    if (!embossed && (layer == Edge || layer == Light)) continue;
    for (const Line& line : lines) {
      Vector2 origin = LineOrigin(line, area);
      for (size_t i = line.First; i < line.End; ++i) {
        const CharStyle& charStyle = charStyles[size_t(glyphs[i].StyleIndex)];
        if (charStyle.Sprite && (layer == Edge || layer == Light)) continue;
        Vector2 pen = origin + Vector2(glyphs[i].X, glyphs[i].Y);
        if (layer == Edge) pen.y -= embossed->EdgeHeight * charStyle.Size;
        size_t firstVertex = mesh.Vertices.size();
        AddGlyph(mesh, glyphs[i], pen, layer == Outline, pixelsPerUnit, tint, material);
        if (mesh.Vertices.size() != firstVertex + 4) continue;  // A space, or a letter that is struck through.
        std::span<Vertex> corners(&mesh.Vertices[firstVertex], 4);
        if (layer == Edge) {
          for (Vertex& corner : corners)
            corner.Color = Color{embossed->Edge.r, embossed->Edge.g, embossed->Edge.b, style.Color.a} * tint;
        } else if (layer == Light) {
          constexpr float lightStart = 0.48f;  // Relative to the cap height.
          CutToHighlight(corners, pen.y + style.Font->CapHeight * charStyle.Size * lightStart, tint);
        }
      }
    }
  }
}

void Text::AddGlyph(Mesh& mesh, const ShapedGlyph& glyph, Vector2 pen, bool isOutline, float pixelsPerUnit, Color tint,
                    Mesh::MaterialRef material) const {
  const CharStyle& charStyle = charStyles[size_t(glyph.StyleIndex)];
  const GlyphStyle& glyphStyle = style.Font->Style;
  float middle = pen.y + style.Font->CapHeight * charStyle.Size / 2;
  if (charStyle.Sprite) {
    float height = charStyle.Size * spriteHeight;
    Rect bounds{pen.x, middle - height / 2, glyph.Advance, height};
    if (!isOutline) mesh.AddSprite(bounds, *charStyle.Sprite, Color{1, 1, 1, style.Color.a} * tint, material);
    return;
  }

  Color color = charStyle.IsColored ? charStyle.Color : style.Color;
  if (isOutline) color = glyphStyle.OutlineColor;
  color = color * tint;
  if (isOutline) color.a *= style.Color.a;
  // Sizes in a GlyphKey are in quarters of a pixel.
  auto toQuarters = [&](float length) { return uint16_t(std::clamp(length * pixelsPerUnit * 4 + 0.5f, 0.f, 4000.f)); };
  Font::Face::GlyphKey key{.Glyph = glyph.Glyph, .Size = toQuarters(charStyle.Size), .IsBold = charStyle.IsBold};
  if (isOutline) {
    key.Outline = toQuarters(glyphStyle.Outline * charStyle.Size);
    key.Shadow = toQuarters(glyphStyle.Shadow * charStyle.Size);
  }
  // Text with a font size below 32 pixels is positioned in quarter-pixel steps, because its glyph spacing would
  // otherwise look uneven. Larger text is aligned to whole pixels.
  float x = pen.x * pixelsPerUnit, y = std::round(pen.y * pixelsPerUnit);
  bool isSmall = key.Size < 32 * 4;  // In quarters of a pixel.
  float pixelX = isSmall ? std::floor(x) : std::round(x);
  if (isSmall) key.Shift = uint8_t((x - pixelX) * 4);

  if (const Font::Face::Image& image = charStyle.Face->Draw(key); image.Texture) {
    Rect area{0, 0, float(image.Texture->Width), float(image.Texture->Height)};
    Vector2 pixelCorner(pixelX + image.Left, y + image.Top - area.height);
    Vector2 lowerLeft = pixelCorner / pixelsPerUnit, imageSize = area.Size() / pixelsPerUnit;
    mesh.AddImage({lowerLeft.x, lowerLeft.y, imageSize.x, imageSize.y}, *image.Texture, area, color, material);
    if (charStyle.IsItalic) {  // Slant the four corners of the image that was just added.
      for (size_t i = mesh.Vertices.size() - 4; i < mesh.Vertices.size(); ++i)
        mesh.Vertices[i].Position.x += (mesh.Vertices[i].Position.y - pen.y) * 0.2f;
    }
  }
  if (charStyle.IsStruck) {
    float thickness = charStyle.Size * 0.09f, outlineWidth = isOutline ? glyphStyle.Outline * charStyle.Size : 0;
    Rect bar{pen.x - outlineWidth, middle - thickness / 2 - outlineWidth, glyph.Advance + 2 * outlineWidth,
             thickness + 2 * outlineWidth};
    mesh.AddImage(bar, Texture::White(), {2, 2, 4, 4}, color, material);
  }
}

std::string_view Text::LinkAt(Vector2 point, Rect area) const {
  for (const Line& line : lines) {
    Vector2 origin = LineOrigin(line, area);
    for (size_t i = line.First; i < line.End; ++i) {
      const ShapedGlyph& glyph = glyphs[i];
      const CharStyle& charStyle = charStyles[size_t(glyph.StyleIndex)];
      Rect bounds{origin.x + glyph.X, origin.y - style.Font->Descent * charStyle.Size, glyph.Advance,
                  (style.Font->Ascent + style.Font->Descent) * charStyle.Size};
      if (charStyle.Link >= 0 && bounds.Contains(point)) return links[size_t(charStyle.Link)];
    }
  }
  return "";
}

}  // namespace Engine
