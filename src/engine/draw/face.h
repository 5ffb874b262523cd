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

// A font file and a cache of its glyph images.
struct Font::Face {
  explicit Face(const std::filesystem::path& file);
  ~Face();
  Face(const Face&) = delete;

  // Identifies a glyph image in the cache. If Outline isn't 0, the image contains only the outline and the shadow, and
  // is drawn behind the plain glyph.
  struct GlyphKey {
    uint32_t Glyph = 0;
    uint16_t Size = 0;  // In quarters of a pixel, like Outline and Shadow.
    uint16_t Outline = 0;
    uint16_t Shadow = 0;
    uint8_t Shift = 0;  // Subpixel offset to the right, in quarters of a pixel.
    bool IsBold = false;
    bool operator==(const GlyphKey&) const = default;
  };
  struct Image {
    std::unique_ptr<Engine::Texture> Texture;  // Null for empty glyphs, such as spaces.
    float Left = 0, Top = 0;  // Offset from the pen position to the upper left corner of the image, in pixels.
  };
  const Image& Draw(const GlyphKey& key);
  bool Has(char32_t character) const { return FT_Get_Char_Index(face, character) != 0; }

  struct Hash {
    size_t operator()(const GlyphKey& key) const {
      uint64_t mixed = (uint64_t(key.Glyph) << 32 | uint64_t(key.Size) << 16 | key.Outline) * 0x9E3779B97F4A7C15;
      return size_t((mixed ^ mixed >> 29) + (uint64_t(key.Shadow) << 4 | uint64_t(key.Shift) << 1 | key.IsBold));
    }
  };
  // Caches all images until GlyphCache::ClearCache is called.
  std::unordered_map<GlyphKey, Image, Hash> Images;

  FT_Face face = nullptr;
  hb_font_t* shaper = nullptr;  // Returns lengths in font units (see UnitsPerEm).
  float UnitsPerEm = 1000;

private:
  // Thins the shape by `thinning`, in 64ths of a pixel.
  std::optional<Coverage> Rasterize(const GlyphKey& key, int thinning) const;
};

}  // namespace Engine
