/*
 * Validates names and longer texts, strips characters that can't be seen and disarms markup tags.
 * The name checks compare single bytes and accept only ASCII. The functions for blank, trimmed and
 * valid text walk through UTF-8 instead: NextCodePoint returns a character and removes its bytes
 * from the front of the view, which is what ends their loops.
 */
#include "data/player_text.h"

#include <algorithm>

#include "base/utf8.h"

namespace App::Usr::PlayerText {

namespace {

constexpr size_t MinNameLength = 2, MaxNameLength = 20;

bool IsLetter(char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); }

bool IsValidName(std::string_view text, std::string_view extraCharacters) {
  auto isAllowed = [&](char c) {
    return IsLetter(c) || (c >= '0' && c <= '9') || extraCharacters.find(c) != extraCharacters.npos;
  };
  // The size check must come first, because an empty text has no text[0].
  return text.size() >= MinNameLength && text.size() <= MaxNameLength && IsLetter(text[0]) &&
         std::ranges::all_of(text, isAllowed);
}

// 0 is in the table, so whatever NextCodePoint reports as 0, such as an emoji or invalid UTF-8,
// counts as invisible too.
bool IsInvisible(char32_t codePoint) {
  static constexpr std::pair<char32_t, char32_t> invisible[] = {
      {0, 0x20},        {0x7F, 0xA0},     {0xAD, 0xAD},     {0x34F, 0x34F},   {0x61C, 0x61C},   {0x115F, 0x1160},
      {0x1680, 0x1680}, {0x17B4, 0x17B5}, {0x180B, 0x180F}, {0x2000, 0x200F}, {0x2028, 0x202F}, {0x205F, 0x206F},
      {0x2800, 0x2800}, {0x3000, 0x3000}, {0x3164, 0x3164}, {0xFE00, 0xFE0F}, {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0}};
  return std::ranges::any_of(invisible,
                             [=](auto range) { return codePoint >= range.first && codePoint <= range.second; });
}

}  // namespace

bool IsPlayerName(std::string_view text) { return IsValidName(text, "_"); }
bool IsClanName(std::string_view text) { return IsValidName(text, "_ "); }

bool IsBlank(std::string_view text) {
  while (!text.empty()) {
    if (!IsInvisible(NextCodePoint(text))) return false;
  }
  return true;
}

std::string RemoveWhitespace(std::string_view text) {
  std::string visible;
  while (!text.empty()) {
    std::string_view character = text;
    bool isInvisible = IsInvisible(NextCodePoint(text));
    character.remove_suffix(text.size());  // Keeps only the bytes that NextCodePoint has consumed.
    if (!isInvisible) visible += character;
  }
  return visible;
}

std::string Trim(std::string_view text) {
  size_t begin = 0;
  size_t end = 0;  // Where the last visible character ends. 0 if none has been found yet.
  std::string_view rest = text;
  while (!rest.empty()) {
    size_t position = text.size() - rest.size();
    if (IsInvisible(NextCodePoint(rest))) continue;
    // A visible character ends at 1 or later, so 0 can only mean that this is the first. For "  a
    // b ", begin becomes 2 and end moves from 3 to 5, which gives "a b".
    if (end == 0) begin = position;
    end = text.size() - rest.size();
  }
  return std::string(text.substr(begin, end - begin));
}

// The limit counts code points, not bytes. An empty text is valid.
bool IsValidText(std::string_view text, size_t maxLength) {
  size_t length = 0;
  while (!text.empty()) {
    if (NextCodePoint(text) == 0) return false;  // A control character, an emoji or invalid UTF-8.
    length++;
    if (length > maxLength) return false;
  }
  return true;
}

// Replaces "<" only where a tag could start: in "<b>5 < 6</b>" the first and last are replaced,
// but the one before the space stays. A "<" at the very end also stays, because a space stands in
// for the character after it.
std::string EscapeTags(std::string text) {
  for (size_t position = text.find('<'); position != text.npos; position = text.find('<', position + 1)) {
    char next = position + 1 < text.size() ? text[position + 1] : ' ';
    // U+2039 looks almost like "<", but doesn't start a tag.
    if (IsLetter(next) || next == '/' || next == '#') text.replace(position, 1, "\u2039");
  }
  return text;
}

}  // namespace App::Usr::PlayerText
