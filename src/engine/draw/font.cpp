#include "engine/draw/font.h"

#include <fmt/format.h>
#include <hb-ft.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/error.h"
#include "engine/draw/face.h"
#include "engine/draw/glyph_cache.h"
#include "engine/system/log.h"

#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_TRUETYPE_TABLES_H

namespace Engine {
namespace {

FT_Library FreeTypeLibrary() {
  static FT_Library library = [] {
    FT_Library newLibrary = nullptr;
    if (FT_Init_FreeType(&newLibrary)) throw Error("Can't initialise FreeType.");
    return newLibrary;
  }();
  return library;
}

// How much a glyph is thinned before it is cut out of its outline, in 64ths of a pixel. Without the resulting overlap,
// there would be a visible gap between the glyph and its outline.
constexpr int cutoutInset = 90;

constexpr int unitsPerQuarter = 16;  // GlyphKey measures in quarters of a pixel, FreeType in 64ths.

}  // namespace

// How much of each pixel a shape covers, from 0 to 255.
struct Coverage {
  int Left = 0, Top = 0, Width = 0, Height = 0;
  std::vector<uint8_t> Data;

  explicit Coverage(FT_BitmapGlyph glyph)
      : Left(glyph->left), Top(glyph->top), Width(int(glyph->bitmap.width)), Height(int(glyph->bitmap.rows)) {
    Data.resize(size_t(Width) * size_t(Height));
    for (int y = 0; y < Height; ++y) {
      std::copy_n(glyph->bitmap.buffer + y * glyph->bitmap.pitch, Width, Data.begin() + std::ptrdiff_t(y) * Width);
    }
  }

  uint8_t At(int x, int y) const {
    return x < 0 || y < 0 || x >= Width || y >= Height ? uint8_t(0) : Data[size_t(y) * size_t(Width) + size_t(x)];
  }

  // Extends the shape by `distance` pixels in all directions, including into the holes in letters.
  void Grow(float distance) {
    Coverage original = *this;
    int radius = int(std::ceil(distance));
    Left -= radius;
    Top += radius;
    Width += 2 * radius;
    Height += 2 * radius;
    Data.assign(size_t(Width) * size_t(Height), 0);
    // For each pixel around a point: how far it is inside a circle with the radius `distance`. Negative outside.
    std::vector<float> margins;
    for (int y = -radius; y <= radius; ++y) {
      for (int x = -radius; x <= radius; ++x) margins.push_back(distance - std::sqrt(float(x * x + y * y)));
    }
    for (int y = 0; y < original.Height; ++y) {
      for (int x = 0; x < original.Width; ++x) {
        uint8_t coverage = original.At(x, y);
        if (coverage == 0) continue;
        // The image has grown by `radius` on each side, so (x, y) is now the upper left corner of the square around the
        // original pixel.
        uint8_t* target = &Data[size_t(y) * size_t(Width) + size_t(x)];
        bool isEdge = (original.At(x - 1, y) & original.At(x + 1, y) & original.At(x, y - 1) & original.At(x, y + 1) &
                       coverage) != 255;
        // Only pixels at the edge extend the shape. The others are just copied.
        if (!isEdge) {
          target[radius * Width + radius] = 255;
          continue;
        }
        const float* margin = margins.data();
        for (int row = 0; row <= 2 * radius; ++row, target += Width) {
          for (int column = 0; column <= 2 * radius; ++column) {
            float extended = std::clamp(*margin++ * 255 + float(coverage), 0.f, 255.f);
            target[column] = std::max(target[column], uint8_t(extended));
          }
        }
      }
    }
  }

  // Extends the shape downwards by `distance` pixels, for its shadow.
  void ExtendDown(int distance) {
    Height += distance;
    Data.resize(size_t(Width) * size_t(Height));
    // Iterate backwards, because the rows above must still have their original values.
    for (size_t i = Data.size(); i-- > 0;) {
      for (size_t row = 1; row <= size_t(distance) && row * size_t(Width) <= i; ++row) {
        Data[i] = std::max(Data[i], Data[i - row * size_t(Width)]);
      }
    }
  }

  // Removes the other shape from this one.
  void CutOut(const Coverage& other) {
    int offsetX = other.Left - Left, offsetY = Top - other.Top;
    for (int y = std::max(0, -offsetY); y < std::min(other.Height, Height - offsetY); ++y) {
      for (int x = std::max(0, -offsetX); x < std::min(other.Width, Width - offsetX); ++x) {
        uint8_t& coverage = Data[size_t(y + offsetY) * size_t(Width) + size_t(x + offsetX)];
        coverage = std::min(coverage, uint8_t(255 - other.Data[size_t(y) * size_t(other.Width) + size_t(x)]));
      }
    }
  }
};

// All open font files. The list is never destroyed, because fonts in static variables still need it on exit.
static std::vector<Font::Face*>& Faces() {
  static auto& faces = *new std::vector<Font::Face*>;
  return faces;
}

Font::Face::Face(const std::filesystem::path& file) {
  if (FT_New_Face(FreeTypeLibrary(), file.c_str(), 0, &face)) {
    throw Error(fmt::format("Can't read font \"{}\".", file.string()));
  }
  if (!FT_IS_SCALABLE(face)) throw Error(fmt::format("Font \"{}\" isn't scalable.", file.string()));
  UnitsPerEm = float(face->units_per_EM);
  hb_face_t* tables = hb_ft_face_create_referenced(face);
  shaper = hb_font_create(tables);
  hb_face_destroy(tables);
  hb_font_set_scale(shaper, face->units_per_EM, face->units_per_EM);
  Faces().push_back(this);
}

Font::Face::~Face() {
  std::erase(Faces(), this);
  hb_font_destroy(shaper);
  FT_Done_Face(face);
}

// Rasterises a glyph at the size that was last set with FT_Set_Char_Size. Returns nullopt for empty glyphs, such as
// spaces.
std::optional<Coverage> Font::Face::Rasterize(const GlyphKey& key, int thinning) const {
  if (FT_Load_Glyph(face, key.Glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) return {};
  FT_Pos boldness = key.IsBold ? key.Size * unitsPerQuarter / 24 : 0;
  FT_Pos strength = boldness - thinning;
  if (strength != 0) FT_Outline_Embolden(&face->glyph->outline, strength);
  // FT_Outline_Embolden keeps the lower left corner in place, so recentre the outline.
  FT_Outline_Translate(&face->glyph->outline, key.Shift * unitsPerQuarter - strength / 2, -strength / 2);
  FT_Glyph glyph = nullptr;
  if (FT_Get_Glyph(face->glyph, &glyph)) return {};
  std::optional<Coverage> shape;
  if (!FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, /*origin*/ nullptr, /*destroy*/ true)) {
    shape.emplace(reinterpret_cast<FT_BitmapGlyph>(glyph));
    if (shape->Data.empty()) shape.reset();
  }
  FT_Done_Glyph(glyph);
  return shape;
}

const Font::Face::Image& Font::Face::Draw(const GlyphKey& key) {
  auto [entry, isNew] = Images.try_emplace(key);
  Image& image = entry->second;
  if (!isNew) return image;

  FT_Set_Char_Size(face, 0, key.Size * unitsPerQuarter, 72, 72);  // At 72 dots per inch, a point is a pixel.
  std::optional<Coverage> coverage = Rasterize(key, 0);
  if (!coverage) return image;
  Coverage& shape = *coverage;
  if (key.Outline > 0) shape.Grow(float(key.Outline) / 4);  // From quarters to pixels.
  shape.ExtendDown((key.Shadow + 2) / 4);                   // To whole pixels, rounded.
  // Cut out the glyph itself. Otherwise the outline would show through the letters of fading text.
  if (key.Outline > 0) {
    if (std::optional<Coverage> glyph = Rasterize(key, cutoutInset)) shape.CutOut(*glyph);
  }

  constexpr int gap = 2;  // Transparent pixels around the shape.
  int width = shape.Width + 2 * gap, height = shape.Height + 2 * gap;
  image.Left = float(shape.Left - gap);
  image.Top = float(shape.Top + gap);
  image.Texture = Texture::Make("", width, height, [shape = std::move(*coverage), width, height] {
    Pixels pixels(width, height);
    for (int y = 0; y < shape.Height; ++y) {
      // White with premultiplied alpha: all four channels are the same.
      for (int x = 0; x < shape.Width; ++x) std::fill_n(pixels.At(gap + x, gap + y), 4, shape.At(x, y));
    }
    return pixels;
  });
  return image;
}

bool GlyphCache::IsFull() {
  constexpr size_t maxCount = 10000;  // About 15 MB.
  size_t count = 0;
  for (const Font::Face* face : Faces()) count += face->Images.size();
  return count > maxCount;
}

void GlyphCache::ClearCache() {
  for (Font::Face* face : Faces()) face->Images.clear();
}

Font::Font(std::vector<std::filesystem::path> files) {
  for (auto& file : files) faces.push_back({std::move(file)});
  if (faces.empty()) throw Error("A font needs at least one file.");
  const Face* mainFace = OpenFace(0);
  if (!mainFace) throw Error(fmt::format("Can't open \"{}\", the main file of a font.", faces[0].file.string()));
  Ascent = float(mainFace->face->ascender) / mainFace->UnitsPerEm;
  Descent = -float(mainFace->face->descender) / mainFace->UnitsPerEm;
  auto* os2Table = static_cast<TT_OS2*>(FT_Get_Sfnt_Table(mainFace->face, FT_SFNT_OS2));
  bool hasCapitals = os2Table && os2Table->version >= 2 && os2Table->sCapHeight > 0;
  // If the font file doesn't specify its cap height, use a typical value.
  CapHeight = hasCapitals ? float(os2Table->sCapHeight) / mainFace->UnitsPerEm : 0.7f;
}

Font::~Font() = default;

Font::Face* Font::OpenFace(size_t index) const {
  Entry& entry = faces[index];
  if (!entry.face && !entry.isBroken) {
    entry.isBroken = !RunGuarded(entry.file.string(), [&] { entry.face = std::make_unique<Face>(entry.file); });
  }
  return entry.face.get();
}

Font::Face* Font::FaceFor(char32_t character, Face* preferred) const {
  if (preferred && preferred->Has(character)) return preferred;
  for (size_t i = 0; i < faces.size(); ++i) {
    Face* face = OpenFace(i);
    if (face && face->Has(character)) return face;
  }
  return preferred ? preferred : OpenFace(0);
}

}  // namespace Engine
