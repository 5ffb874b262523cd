#include "engine/draw/text.h"

#include <fribidi.h>
#include <linebreak.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>

#include "engine/draw/face.h"

namespace Engine {
namespace {

constexpr char32_t picture = 0xFFFC;

// One letter from UTF-8; what is broken becomes the mark for that.
char32_t Next(std::string_view text, size_t& at) {
  auto byte = [&](size_t i) { return i < text.size() ? uint8_t(text[i]) : 0u; };
  unsigned first = byte(at++);
  if (first < 0x80) return first;
  int more = first >= 0xF0 && first < 0xF5 ? 3 : first >= 0xE0 ? 2 : first >= 0xC2 ? 1 : 0;
  if (more == 0 || first >= 0xF5) return 0xFFFD;
  char32_t letter = first & (0x3Fu >> more);
  for (int i = 0; i < more; ++i) {
    if ((byte(at) & 0xC0) != 0x80) return 0xFFFD;
    letter = letter << 6 | (byte(at++) & 0x3F);
  }
  return letter;
}

std::string ToLower(std::string_view text) {
  std::string lower(text);
  for (char& c : lower) c = c >= 'A' && c <= 'Z' ? char(c + 32) : c;
  return lower;
}

struct Tag {
  std::string Name;        // In small letters.
  std::string_view Value;  // Without quotes.
  bool IsEnd = false;
};

std::optional<Tag> ReadTag(std::string_view inside) {
  Tag tag;
  if (inside.starts_with('/')) {
    tag.IsEnd = true;
    inside.remove_prefix(1);
  }
  size_t end = inside.find_first_of("= ");
  tag.Name = ToLower(inside.substr(0, end));
  if (tag.Name.starts_with('#')) {
    tag.Value = inside;
    tag.Name = "color";
    return tag;
  }
  if (tag.Name == "sprite") {
    size_t name = ToLower(inside).find("name=");
    if (name == std::string::npos) return {};
    tag.Value = inside.substr(name + 5);
  } else if (end != std::string_view::npos) {
    if (inside[end] != '=') return {};
    tag.Value = inside.substr(end + 1);
  }
  if (tag.Value.starts_with('"')) {
    tag.Value.remove_prefix(1);
    tag.Value = tag.Value.substr(0, tag.Value.find('"'));
  }
  return tag;
}

bool IsRightToLeft(char32_t c) {
  return (c >= 0x590 && c < 0x900) || (c >= 0xFB1D && c < 0xFE00) || (c >= 0xFE70 && c < 0xFEFF);
}

bool IsBlank(char32_t c) { return c == ' ' || c == '\n' || c == 0x3000 || c == 0x200B; }

}  // namespace

bool Text::Set(std::string_view text, const TextStyle& newStyle) {
  if (isSet && text == source && newStyle == style) return false;
  source = text;
  style = newStyle;
  isSet = true;
  letters.clear();
  lines.clear();
  size = {};
  if (!style.Font) return true;
  Parse(source);
  Shape();
  return true;
}

std::string Text::Plain() const {
  std::string text;
  for (char32_t c : plain) {
    if (c < 0x80) {
      text += char(c);
      continue;
    }
    int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
    text += char((0xFF00u >> (more + 1) & 0xFF) | c >> (6 * more));
    while (more-- > 0) text += char(0x80 | (c >> (6 * more) & 0x3F));
  }
  return text;
}

void Text::Parse(std::string_view text) {
  plain.clear();
  marks.clear();
  markOf.clear();
  links.clear();

  std::vector<float> sizes = {style.Size};
  std::vector<Color> colors = {{}};
  std::vector<int> open = {-1};
  int bold = 0, italic = 0, struck = 0;
  auto add = [&](char32_t letter, Ref<const Sprite> sprite) {
    Mark mark{sizes.back(), colors.back(), colors.size() > 1, bold > 0, italic > 0, struck > 0, sprite, open.back(), nullptr};
    if (marks.empty() || marks.back() != mark) marks.push_back(mark);
    plain += letter;
    markOf.push_back(int(marks.size()) - 1);
  };

  // Says whether it was a tag.
  auto apply = [&](const Tag& tag) {
    auto pop = [](auto& stack) { if (stack.size() > 1) stack.pop_back(); };
    if (tag.Name == "b") bold = std::max(0, bold + (tag.IsEnd ? -1 : 1));
    else if (tag.Name == "i") italic = std::max(0, italic + (tag.IsEnd ? -1 : 1));
    else if (tag.Name == "s") struck = std::max(0, struck + (tag.IsEnd ? -1 : 1));
    else if (tag.Name == "size" && tag.IsEnd) pop(sizes);
    else if (tag.Name == "color" && tag.IsEnd) pop(colors);
    else if (tag.Name == "link" && tag.IsEnd) pop(open);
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
      open.push_back(int(links.size()));
      links.emplace_back(tag.Value);
    } else if (tag.Name == "sprite") {
      Ref<const Sprite> sprite = FindSprite ? FindSprite(tag.Value) : nullptr;
      if (sprite) add(picture, sprite);
    } else {
      return false;
    }
    return true;
  };

  for (size_t at = 0; at < text.size();) {
    if (text[at] == '<' && style.HasTags) {
      size_t end = text.find('>', at);
      if (end != std::string_view::npos && end - at < 200) {
        auto tag = ReadTag(text.substr(at + 1, end - at - 1));
        if (tag && apply(*tag)) {
          at = end + 1;
          continue;
        }
      }
    }
    char32_t letter = Next(text, at);
    if (letter != '\r') add(letter, nullptr);
  }
}

void Text::Shape() {
  size_t count = plain.size();
  if (count == 0) return;

  std::vector<FriBidiLevel> levels(count, 0);
  if (std::any_of(plain.begin(), plain.end(), IsRightToLeft)) {
    std::vector<FriBidiCharType> types(count);
    static_assert(sizeof(FriBidiChar) == sizeof(char32_t));
    fribidi_get_bidi_types(reinterpret_cast<const FriBidiChar*>(plain.data()), int(count), types.data());
    FriBidiParType direction = FRIBIDI_PAR_ON;
    if (!fribidi_get_par_embedding_levels(types.data(), int(count), &direction, levels.data())) {
      std::fill(levels.begin(), levels.end(), FriBidiLevel(0));
    }
  }

  // Runs that one font file can write in one direction.
  struct Run {
    size_t First, End;
    int Level;
    std::vector<Letter> Letters;
  };
  std::vector<Run> runs;
  std::vector<float> advances(count);
  Font::Face* face = nullptr;
  hb_buffer_t* buffer = hb_buffer_create();
  for (size_t first = 0; first < count;) {
    int mark = markOf[first];
    bool isAlone = plain[first] == picture || plain[first] == '\n';
    face = isAlone ? face : style.Font->FaceFor(plain[first], face ? style.Font->FaceFor(' ', nullptr) : nullptr);
    size_t end = first + 1;
    while (!isAlone && end < count && markOf[end] == mark && levels[end] == levels[first] && plain[end] != '\n' &&
           plain[end] != picture && (IsBlank(plain[end]) || style.Font->FaceFor(plain[end], face) == face)) {
      ++end;
    }
    Run& run = runs.emplace_back(Run{first, end, levels[first], {}});
    float letterSize = marks[size_t(mark)].Size;
    if (isAlone) {
      if (const auto& sprite = marks[size_t(mark)].Sprite; sprite && plain[first] == picture) {
        advances[first] = sprite->Area.width / sprite->Area.height * letterSize * 1.1f;
        run.Letters.push_back({.Advance = advances[first], .Mark = mark, .Cluster = int(first)});
      }
      first = end;
      continue;
    }

    if (marks[size_t(mark)].Face && marks[size_t(mark)].Face != face) {  // The same look in another file's letters.
      marks.push_back(marks[size_t(mark)]);
      mark = int(marks.size()) - 1;
    }
    marks[size_t(mark)].Face = face;
    hb_buffer_clear_contents(buffer);
    static_assert(sizeof(uint32_t) == sizeof(char32_t));
    hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(plain.data()), int(count), unsigned(first), int(end - first));
    hb_buffer_guess_segment_properties(buffer);
    hb_buffer_set_direction(buffer, levels[first] % 2 ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_shape(face->shaper, buffer, nullptr, 0);
    unsigned glyphCount = 0;
    const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer, &glyphCount);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &glyphCount);
    float scale = letterSize / face->UnitsPerSize;
    for (unsigned i = 0; i < glyphCount; ++i) {
      run.Letters.push_back({glyphs[i].codepoint, float(places[i].x_offset) * scale, float(places[i].y_offset) * scale,
                             float(places[i].x_advance) * scale, mark, int(glyphs[i].cluster)});
      advances[glyphs[i].cluster] += float(places[i].x_advance) * scale;
    }
    first = end;
  }
  hb_buffer_destroy(buffer);

  // Lines, in the order of reading.
  std::vector<char> breaks(count);
  static const bool isReady = (init_linebreak(), true);
  if (isReady) set_linebreaks_utf32(reinterpret_cast<const utf32_t*>(plain.data()), count, "", breaks.data());
  struct Piece {
    size_t First, End;
    float Width;
  };
  std::vector<Piece> pieces;
  size_t first = 0, possible = 0;
  float width = 0, inked = 0, possibleInked = 0, possibleWidth = 0;
  for (size_t i = 0; i < count; ++i) {
    if (plain[i] == '\n') {
      pieces.push_back({first, i, inked});
      first = i + 1;
      possible = 0;
      width = inked = 0;
      continue;
    }
    width += advances[i];
    if (!IsBlank(plain[i])) inked = width;
    if (style.WrapWidth > 0 && inked > style.WrapWidth + 0.01f && i > first) {
      bool isWord = possible > first;  // Else a single word is too long and breaks where it must.
      size_t next = isWord ? possible : i;
      pieces.push_back({first, next, isWord ? possibleInked : inked - advances[i]});
      width -= isWord ? possibleWidth : width - advances[i];
      inked = IsBlank(plain[i]) ? 0 : width;
      first = next;
      possible = 0;
    }
    if (breaks[i] == LINEBREAK_ALLOWBREAK) {
      possible = i + 1;
      possibleInked = inked;
      possibleWidth = width;
    }
  }
  pieces.push_back({first, count, inked});

  float lineHeight = style.Font->Above + style.Font->Below;
  float y = 0;
  for (const Piece& piece : pieces) {
    Line line{letters.size(), 0, piece.Width, 0};
    float largest = 0;
    std::vector<const Run*> ordered;
    for (const Run& run : runs) {
      if (run.First < piece.End && run.End > piece.First) ordered.push_back(&run);
    }
    int highest = 0;
    for (const Run* run : ordered) highest = std::max(highest, run->Level);
    for (int level = highest; level > 0; --level) {  // What is read from the right turns round.
      for (size_t i = 0; i < ordered.size(); ++i) {
        size_t end = i;
        while (end < ordered.size() && ordered[end]->Level >= level) ++end;
        std::reverse(ordered.begin() + std::ptrdiff_t(i), ordered.begin() + std::ptrdiff_t(end));
        i = end;
      }
    }
    float x = 0;
    for (const Run* run : ordered) {
      for (Letter letter : run->Letters) {
        if (size_t(letter.Cluster) < piece.First || size_t(letter.Cluster) >= piece.End) continue;
        letter.X += x;
        x += letter.Advance;
        largest = std::max(largest, marks[size_t(letter.Mark)].Size);
        letters.push_back(letter);
      }
    }
    if (largest == 0) largest = style.Size;
    if (!lines.empty()) y += largest * lineHeight * style.LineSpacing;
    line.End = letters.size();
    line.Y = y;
    lines.push_back(line);
    size.x = std::max(size.x, piece.Width);
    if (lines.size() == 1) size.y = largest * lineHeight;
  }
  size.y += y;
}

Vector2 Text::Start(const Line& line, Rect area) const {
  float free = area.width - line.Width;
  float x = style.Across == AlignX::Left ? 0 : style.Across == AlignX::Right ? free : free / 2;
  float last = lines.back().Y;
  const Font& font = *style.Font;
  float first = style.Along == AlignY::Top      ? area.height - (size.y - last) * font.Above / (font.Above + font.Below)
                : style.Along == AlignY::Bottom ? last + style.Size * font.Below
                                                : (area.height + last - style.Size * font.CapitalHeight) / 2;
  return {area.x + x, area.y + first - line.Y};
}

void Text::AddTo(Mesh& mesh, Rect area, float pixelsPerUnit, Color tint, Mesh::Look material) const {
  if (!style.Font || lines.empty()) return;
  LetterLook look = style.Font->Look;
  auto quarters = [&](float length) { return uint16_t(std::clamp(length * pixelsPerUnit * 4 + 0.5f, 0.f, 4000.f)); };
  for (bool isOutline : {true, false}) {
    if (isOutline && look.Outline == 0) continue;
    for (const Line& line : lines) {
      Vector2 start = Start(line, area);
      for (size_t i = line.First; i < line.End; ++i) {
        const Letter& letter = letters[i];
        const Mark& mark = marks[size_t(letter.Mark)];
        Color color = (isOutline ? look.Ink : mark.IsColored ? mark.Color : style.Color) * tint;
        if (isOutline) color.a *= style.Color.a;
        Vector2 pen = start + Vector2{letter.X, letter.Y};
        if (mark.Sprite) {
          float height = mark.Size * 1.1f, middle = style.Font->CapitalHeight * mark.Size / 2;
          Color own{1, 1, 1, style.Color.a};
          if (!isOutline) mesh.AddSprite({pen.x, pen.y + middle - height / 2, letter.Advance, height}, *mark.Sprite, own * tint, material);
          continue;
        }
        // Small letters stand on quarters of a pixel, or their distances would jump.
        uint16_t letterSize = quarters(mark.Size);
        float x = pen.x * pixelsPerUnit, whole = std::floor(x);
        auto shift = uint8_t(letterSize < 32 * 4 ? (x - whole) * 4 : 0);
        if (letterSize >= 32 * 4) whole = std::round(x);
        const Font::Face::Image& image = mark.Face->Draw({letter.Glyph, letterSize, isOutline ? quarters(look.Outline * mark.Size) : uint16_t(0),
                                                          isOutline ? quarters(look.Shadow * mark.Size) : uint16_t(0), shift, mark.IsBold});
        if (image.Page) {
          float y = std::round(pen.y * pixelsPerUnit);
          Rect place{(whole + image.Left) / pixelsPerUnit, (y + image.Top - image.Area.height) / pixelsPerUnit,
                     image.Area.width / pixelsPerUnit, image.Area.height / pixelsPerUnit};
          mesh.AddPicture(place, *image.Page, image.Area, color, material);
          if (mark.IsItalic) {
            for (size_t v = mesh.Vertices.size() - 4; v < mesh.Vertices.size(); ++v) {
              mesh.Vertices[v].Position.x += (mesh.Vertices[v].Position.y - pen.y) * 0.2f;
            }
          }
        }
        if (mark.IsStruck) {
          float thick = mark.Size * 0.09f, grow = isOutline ? look.Outline * mark.Size : 0;
          Rect bar{pen.x - grow, pen.y + style.Font->CapitalHeight * mark.Size / 2 - thick / 2 - grow, letter.Advance + 2 * grow, thick + 2 * grow};
          mesh.AddPicture(bar, Texture::White(), {2, 2, 4, 4}, color, material);
        }
      }
    }
  }
}

std::string_view Text::LinkAt(Vector2 point, Rect area) const {
  for (const Line& line : lines) {
    Vector2 start = Start(line, area);
    for (size_t i = line.First; i < line.End; ++i) {
      const Letter& letter = letters[i];
      const Mark& mark = marks[size_t(letter.Mark)];
      Rect place{start.x + letter.X, start.y - style.Font->Below * mark.Size, letter.Advance,
                 (style.Font->Above + style.Font->Below) * mark.Size};
      if (mark.Link >= 0 && place.Contains(point)) return links[size_t(mark.Link)];
    }
  }
  return "";
}

}  // namespace Engine
