/*
 * Checks names and free text, and makes tags in text harmless to read as such. Names are compared
 * byte by byte, since they may contain only ASCII. The checks for free text decode UTF-8 one
 * letter at a time, shortening their view until it is empty.
 */
#include "data/writing.h"

#include <algorithm>

namespace App::Usr::Writing {

namespace {

constexpr size_t ShortestName = 2, LongestName = 20;

bool IsLetter(char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); }

// The length is tested first, so text[0] is never read from an empty name.
bool IsName(std::string_view text, std::string_view more) {
  auto fits = [&](char c) { return IsLetter(c) || (c >= '0' && c <= '9') || more.find(c) != more.npos; };
  return text.size() >= ShortestName && text.size() <= LongestName && IsLetter(text[0]) &&
         std::ranges::all_of(text, fits);
}

// Takes the next letter off the text. 0 is none that can be drawn.
char32_t Next(std::string_view& text) {
  auto byte = [&](size_t at) { return at < text.size() ? static_cast<unsigned char>(text[at]) : 0u; };
  unsigned first = byte(0);
  // Four-byte sequences get size 0 like malformed ones, so emoji beyond U+FFFF are refused.
  size_t size = first < 0x80 ? 1 : first >= 0xC2 && first < 0xE0 ? 2 : first >= 0xE0 && first < 0xF0 ? 3 : 0;
  char32_t letter = size == 1 ? first : size == 2 ? first & 0x1F : first & 0x0F;
  for (size_t i = 1; i < size; i++) {
    if ((byte(i) & 0xC0) != 0x80) size = 0;
    // The bytes E2 80 B9 give 0x2, then 0x80, then 0x2039.
    letter = letter << 6 | (byte(i) & 0x3F);
  }
  // Removes at least one byte even on malformed input, or the callers' loops would never end.
  text.remove_prefix(std::max<size_t>(size, 1));
  bool isOrder = letter < 0x20 || (letter >= 0x7F && letter < 0xA0) || (letter >= 0x2028 && letter <= 0x202E) ||
                 (letter >= 0x2066 && letter <= 0x2069);  // Line ends, and what turns the writing around.
  return size == 0 || isOrder ? 0 : letter;
}

}  // namespace

bool IsPlayerName(std::string_view text) { return IsName(text, "_"); }
bool IsClanName(std::string_view text) { return IsName(text, "_ "); }

bool IsBlank(std::string_view text) {
  while (!text.empty()) {
    char32_t letter = Next(text);
    // Includes the 0 that Next returns for what can't be drawn.
    bool isSpace = letter <= 0x20 || letter == 0xA0 || letter == 0xAD || letter == 0x1680 || letter == 0x180E ||
                   (letter >= 0x2000 && letter <= 0x200F) || letter == 0x202F ||
                   (letter >= 0x205F && letter <= 0x2064) || letter == 0x2800 || letter == 0x3000 || letter == 0x3164 ||
                   letter == 0xFEFF;
    if (!isSpace) return false;
  }
  return true;
}

bool IsFine(std::string_view text, size_t longest) {
  size_t letters = 0;
  while (!text.empty()) {
    if (Next(text) == 0 || ++letters > longest) return false;
  }
  return true;
}

std::string WithoutTags(std::string text) {
  // "<b" is changed, but "1 < 2" and a final "<" stay.
  for (size_t at = text.find('<'); at != text.npos; at = text.find('<', at + 1)) {
    char next = at + 1 < text.size() ? text[at + 1] : ' ';
    if (IsLetter(next) || next == '/' || next == '#') text.replace(at, 1, "\u2039");  // Looks much the same.
  }
  return text;
}

}  // namespace App::Usr::Writing
