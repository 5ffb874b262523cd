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

// How letters of a font look where a text doesn't say otherwise. Lengths are parts of the text's size.
struct GlyphStyle {
  float Outline = 0;
  float Shadow = 0;   // How far the outlined shape is seen once more below itself.
  float Spacing = 0;  // Between letters, so that their outlines leave them room.
  Color OutlineColor = {0.169f, 0.129f, 0.251f, 1};
  bool operator==(const GlyphStyle&) const = default;
  FIELDS(Outline, Shadow, Spacing, OutlineColor)
};

// One typeface for all languages: its files, each standing in for letters that the ones before it lack.
class Font : public Asset {
public:
  explicit Font(std::vector<std::filesystem::path> files);
  ~Font() override;

  GlyphStyle Look;

  // All in parts of the text's size, from the line on which letters stand.
  float Ascent = 0;   // The highest letters.
  float Descent = 0;  // The lowest.
  float CapHeight = 0;

  // For the Text.
  struct Face;
  Face* FaceFor(char32_t letter, Face* preferred) const;

private:
  Face* Open(size_t index) const;
  struct Entry {
    std::filesystem::path file;
    std::unique_ptr<Face> face;
    bool isBroken = false;
  };
  mutable std::vector<Entry> faces;
};

}  // namespace Engine
