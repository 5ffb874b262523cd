#include "engine/draw/placeholder.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/draw/face.h"

namespace Engine {
namespace {

constexpr int side = 160, border = 8, corner = 28;

void BlendPixel(uint8_t* pixel, Color color, float opacity) {
  const float source[] = {color.r, color.g, color.b};
  for (size_t i = 0; i < 3; ++i) pixel[i] = uint8_t(float(pixel[i]) * (1 - opacity) + source[i] * 255 * opacity);
}

// Returns how far a pixel is from the edge of the rounded square. Negative outside.
float EdgeDistance(int x, int y) {
  constexpr float middle = (side - 1) / 2.f, reach = side / 2.f - corner;
  float right = std::abs(float(x) - middle) - reach, up = std::abs(float(y) - middle) - reach;
  float beyond = Vector2(std::max(0.f, right), std::max(0.f, up)).Length();
  return corner - std::max({beyond, right, up});
}

// "Sprites/Items/small_bagOfCoins" becomes "small", "bag", "Of", "Coins".
std::vector<std::string> SplitWords(const std::string& path) {
  std::vector<std::string> words(1);
  for (char c : path.substr(path.rfind('/') + 1)) {
    bool isBreak = c == '_' || c == ' ' || c == '-';
    if ((isBreak || (c >= 'A' && c <= 'Z')) && !words.back().empty()) words.emplace_back();
    if (!isBreak) words.back() += c;
  }
  return words;
}

void DrawWord(Pixels& image, const std::string& word, FT_Face face, int middle, int baseline, Color color) {
  FT_Pos width = 0;
  for (char character : word) {
    if (!FT_Load_Char(face, uint8_t(character), FT_LOAD_NO_HINTING)) width += face->glyph->advance.x / 64;
  }
  int pen = middle - int(width) / 2;
  for (char character : word) {
    if (FT_Load_Char(face, uint8_t(character), FT_LOAD_RENDER | FT_LOAD_NO_HINTING)) continue;
    const FT_Bitmap& shape = face->glyph->bitmap;
    for (int y = 0; y < int(shape.rows); ++y) {
      for (int x = 0; x < int(shape.width); ++x) {
        int atX = pen + face->glyph->bitmap_left + x, atY = baseline - face->glyph->bitmap_top + y;
        bool isInside = atX >= border && atX < side - border && atY >= border && atY < side - border;
        if (isInside) BlendPixel(image.At(atX, atY), color, float(shape.buffer[y * shape.pitch + x]) / 255);
      }
    }
    pen += int(face->glyph->advance.x / 64);
  }
}

}  // namespace

std::unique_ptr<Sprite> MakePlaceholder(const std::string& path, Ref<const Font> font) {
  constexpr Color borderColor = Color::FromHex(0xd9bd86ff), cardColor = Color::FromHex(0xf2deb4ff);
  constexpr Color textColor = Color::FromHex(0x4a3b63ff);
  Pixels pixels(side, side);
  for (int y = 0; y < side; ++y) {
    for (int x = 0; x < side; ++x) {
      float edgeDistance = EdgeDistance(x, y);
      uint8_t* pixel = pixels.At(x, y);
      BlendPixel(pixel, borderColor, 1);
      BlendPixel(pixel, cardColor, std::clamp(edgeDistance - border, 0.f, 1.f));
      pixel[3] = uint8_t(std::clamp(edgeDistance, 0.f, 1.f) * 255);
    }
  }
  if (Font::Face* face = font ? font->FaceFor('a', nullptr) : nullptr) {
    std::vector<std::string> words = SplitWords(path);
    size_t longest = 1;
    for (const std::string& word : words) longest = std::max(longest, word.size());
    // Long words and many lines need smaller letters.
    int sizeForWidth = int(220 / longest), sizeForHeight = std::min(34, 120 / int(words.size()));
    int size = std::clamp(sizeForWidth, 12, std::max(12, sizeForHeight));
    FT_Set_Pixel_Sizes(face->face, 0, unsigned(size));
    int baseline = side / 2 - size * int(words.size()) / 2 + size * 4 / 5;
    for (const std::string& word : words) {
      DrawWord(pixels, word, face->face, side / 2, baseline, textColor);
      baseline += size;
    }
  }
  return Sprite::Make(path, pixels);
}

}  // namespace Engine
