#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/color.h"
#include "base/fields.h"
#include "engine/core/asset.h"

namespace Engine {

// How a font's glyphs are drawn. Lengths are relative to the font size.
struct GlyphStyle {
  float Outline = 0;
  float Shadow = 0;   // How far the shadow extends below the outlined glyph.
  float Spacing = 0;  // Additional space between glyphs, to make room for their outlines.
  Color OutlineColor = {0.169f, 0.129f, 0.251f, 1};
  bool operator==(const GlyphStyle&) const = default;
  FIELDS(Outline, Shadow, Spacing, OutlineColor)
};

// A typeface for all languages: a main font file, and fallback files for any characters it lacks.
class Font : public Asset {
public:
  explicit Font(std::vector<std::filesystem::path> files);
  ~Font() override;

  GlyphStyle Style;

  // Distances from the baseline, relative to the font size.
  float Ascent = 0;   // To the top of the tallest letters.
  float Descent = 0;  // To the bottom of the lowest letters.
  float CapHeight = 0;

  // One of the font files. FaceFor returns the one to use for a character: `preferred` if it has the character,
  // otherwise the first file that does. If none does, returns `preferred`, or the first file if `preferred` is null.
  struct Face;
  Face* FaceFor(char32_t character, Face* preferred) const;

private:
  Face* OpenFace(size_t index) const;
  struct Entry {
    std::filesystem::path file;
    std::unique_ptr<Face> face;
    bool isBroken = false;
  };
  mutable std::vector<Entry> faces;
};

}  // namespace Engine
