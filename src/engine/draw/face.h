#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H
#include <hb.h>

#include <memory>
#include <optional>
#include <unordered_map>

#include "engine/draw/font.h"
#include "engine/draw/texture.h"

namespace Engine {

struct Coverage;

// One font file, and its letters as pictures.
struct Font::Face {
  explicit Face(const std::filesystem::path& file);
  ~Face();
  Face(const Face&) = delete;

  // A letter drawn at one size in pixels. Outlined ones are the letter's wider shape together with its shadow, to be
  // laid below the plain one.
  struct GlyphKey {
    uint32_t Glyph = 0;
    uint16_t Size = 0;     // In quarters of a pixel,
    uint16_t Outline = 0;  // as are these.
    uint16_t Shadow = 0;
    uint8_t Shift = 0;  // To the right.
    bool IsBold = false;
    bool operator==(const GlyphKey&) const = default;
  };
  struct Image {
    std::unique_ptr<Texture> Picture;  // None for blanks.
    float Left = 0, Top = 0;           // From the pen to the picture's upper left, in pixels.
  };
  const Image& Draw(const GlyphKey& wanted);
  bool Has(char32_t letter) const { return FT_Get_Char_Index(face, letter) != 0; }

  struct Hash {
    size_t operator()(const GlyphKey& w) const {
      uint64_t mixed = (uint64_t(w.Glyph) << 32 | uint64_t(w.Size) << 16 | w.Outline) * 0x9E3779B97F4A7C15;
      return size_t((mixed ^ mixed >> 29) + (uint64_t(w.Shadow) << 4 | uint64_t(w.Shift) << 1 | w.IsBold));
    }
  };
  std::unordered_map<GlyphKey, Image, Hash> Images;  // All that were wanted so far.

  FT_Face face = nullptr;
  hb_font_t* shaper = nullptr;  // Its units are those of the file.
  float UnitsPerEm = 1000;

private:
  std::optional<Coverage> Rasterize(const GlyphKey& wanted, int less) const;  // In 64ths of a pixel.
};

}  // namespace Engine
