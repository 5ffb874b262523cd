#include "engine/draw/placeholder.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/draw/face.h"

namespace Engine {
namespace {

constexpr int cardSize = 160, borderWidth = 8, cornerRadius = 28;

void BlendPixel(uint8_t* pixel, Color color, float opacity) {
  const float source[] = {color.r, color.g, color.b};
  for (size_t i = 0; i < 3; ++i) pixel[i] = uint8_t(float(pixel[i]) * (1 - opacity) + source[i] * 255 * opacity);
}

// Returns how far a pixel is from the edge of the rounded square, at most cornerRadius. Negative outside.
float EdgeDistance(int x, int y) {
  constexpr float middle = (cardSize - 1) / 2.f, straightHalf = cardSize / 2.f - cornerRadius;
  // How far the pixel is beyond the straight part of the sides. Both values are positive only in the rounded corners.
  float cornerX = std::abs(float(x) - middle) - straightHalf, cornerY = std::abs(float(y) - middle) - straightHalf;
  float cornerDistance = Vector2(std::max(0.f, cornerX), std::max(0.f, cornerY)).Length();
  return cornerRadius - cornerDistance;
}

// "Sprites/Items/small_bagOfCoins" becomes "small", "bag", "Of", "Coins".
std::vector<std::string> SplitWords(const std::string& path) {
  std::vector<std::string> words(1);
  for (char character : path.substr(path.rfind('/') + 1)) {
    bool isSeparator = character == '_' || character == ' ' || character == '-';
    bool isCapital = character >= 'A' && character <= 'Z';
    if ((isSeparator || isCapital) && !words.back().empty()) words.emplace_back();
    if (!isSeparator) words.back() += character;
  }
  return words;
}

void DrawWord(Pixels& image, const std::string& word, FT_Face face, int centerX, int baseline, Color color) {
  // FreeType functions return 0 on success, and lengths are in 64ths of a pixel.
  FT_Pos width = 0;
  for (char character : word) {
    if (!FT_Load_Char(face, uint8_t(character), FT_LOAD_NO_HINTING)) width += face->glyph->advance.x / 64;
  }
  int penX = centerX - int(width) / 2;
  for (char character : word) {
    if (FT_Load_Char(face, uint8_t(character), FT_LOAD_RENDER | FT_LOAD_NO_HINTING)) continue;
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    for (int y = 0; y < int(bitmap.rows); ++y) {
      for (int x = 0; x < int(bitmap.width); ++x) {
        int targetX = penX + face->glyph->bitmap_left + x, targetY = baseline - face->glyph->bitmap_top + y;
        bool isInside = targetX >= borderWidth && targetX < cardSize - borderWidth && targetY >= borderWidth &&
                        targetY < cardSize - borderWidth;
        if (isInside) BlendPixel(image.At(targetX, targetY), color, float(bitmap.buffer[y * bitmap.pitch + x]) / 255);
      }
    }
    penX += int(face->glyph->advance.x / 64);
  }
}

}  // namespace

std::unique_ptr<Sprite> MakePlaceholder(const std::string& path, Ref<const Font> font) {
  constexpr Color borderColor = Color::FromHex(0xd9bd86ff), cardColor = Color::FromHex(0xf2deb4ff);
  constexpr Color textColor = Color::FromHex(0x4a3b63ff);
  Pixels pixels(cardSize, cardSize);
  for (int y = 0; y < cardSize; ++y) {
    for (int x = 0; x < cardSize; ++x) {
      float edgeDistance = EdgeDistance(x, y);
      uint8_t* pixel = pixels.At(x, y);
      BlendPixel(pixel, borderColor, 1);
      BlendPixel(pixel, cardColor, std::clamp(edgeDistance - borderWidth, 0.f, 1.f));
      pixel[3] = uint8_t(std::clamp(edgeDistance, 0.f, 1.f) * 255);
    }
  }
  if (Font::Face* face = font ? font->FaceFor('a', nullptr) : nullptr) {
    std::vector<std::string> words = SplitWords(path);
    size_t maxWordLength = 1;
    for (const std::string& word : words) maxWordLength = std::max(maxWordLength, word.size());
    // Long words and many lines need smaller letters.
    int sizeForWidth = int(220 / maxWordLength), sizeForHeight = std::min(34, 120 / int(words.size()));
    int size = std::clamp(sizeForWidth, 12, std::max(12, sizeForHeight));
    FT_Set_Pixel_Sizes(face->face, 0, unsigned(size));
    // Centre the lines vertically. The letters are about 4/5 of a line high.
    int baseline = cardSize / 2 - size * int(words.size()) / 2 + size * 4 / 5;
    for (const std::string& word : words) {
      DrawWord(pixels, word, face->face, cardSize / 2, baseline, textColor);
      baseline += size;
    }
  }
  return Sprite::Make(path, pixels);
}

}  // namespace Engine
