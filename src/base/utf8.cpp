#include "base/utf8.h"

#include <algorithm>
#include <cstdint>

char32_t NextCodePoint(std::string_view& text) {
  auto byte = [&](size_t index) { return index < text.size() ? uint8_t(text[index]) : 0u; };
  unsigned first = byte(0);
  size_t size = first < 0x80 ? 1 : first >= 0xC2 && first < 0xE0 ? 2 : first >= 0xE0 && first < 0xF0 ? 3 : 0;
  char32_t codePoint = size == 1 ? first : size == 2 ? first & 0x1F : first & 0x0F;
  for (size_t i = 1; i < size; i++) {
    if ((byte(i) & 0xC0) != 0x80) size = 0;
    codePoint = codePoint << 6 | (byte(i) & 0x3F);
  }
  text.remove_prefix(std::max<size_t>(size, 1));
  // Control characters, line separators, and marks that change the writing direction.
  bool isControl = codePoint < 0x20 || (codePoint >= 0x7F && codePoint < 0xA0) ||
                   (codePoint >= 0x2028 && codePoint <= 0x202E) || (codePoint >= 0x2066 && codePoint <= 0x2069);
  return size == 0 || isControl ? 0 : codePoint;
}
