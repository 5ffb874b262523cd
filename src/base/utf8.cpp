#include "base/utf8.h"

#include <algorithm>
#include <cstdint>

// Returns the length of a UTF-8 character in bytes, given its first byte. Returns 0 if no supported character begins
// with that byte.
static size_t CharacterSize(unsigned firstByte) {
  if (firstByte < 0x80) return 1;
  if (firstByte >= 0xC2 && firstByte < 0xE0) return 2;
  if (firstByte >= 0xE0 && firstByte < 0xF0) return 3;
  return 0;
}

char32_t NextCodePoint(std::string_view& text) {
  auto byte = [&](size_t index) { return index < text.size() ? uint8_t(text[index]) : 0u; };
  unsigned first = byte(0);
  size_t size = CharacterSize(first);
  char32_t codePoint = first;
  if (size == 2) codePoint = first & 0x1F;
  if (size == 3) codePoint = first & 0x0F;
  for (size_t i = 1; i < size; i++) {
    if ((byte(i) & 0xC0) != 0x80) size = 0;  // The character is incomplete, so only its first byte is removed.
    codePoint = codePoint << 6 | (byte(i) & 0x3F);
  }
  text.remove_prefix(std::max<size_t>(size, 1));
  // Control characters, line separators, and characters that change the text direction.
  bool isControl = codePoint < 0x20 || (codePoint >= 0x7F && codePoint < 0xA0) ||
                   (codePoint >= 0x2028 && codePoint <= 0x202E) || (codePoint >= 0x2066 && codePoint <= 0x2069);
  return size == 0 || isControl ? 0 : codePoint;
}
