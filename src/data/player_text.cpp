#include "data/player_text.h"

#include <algorithm>

#include "base/utf8.h"

namespace App::Usr::PlayerText {

namespace {

constexpr size_t MinNameLength = 2, MaxNameLength = 20;

bool IsLetter(char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); }

bool IsValidName(std::string_view text, std::string_view more) {
  auto fits = [&](char c) { return IsLetter(c) || (c >= '0' && c <= '9') || more.find(c) != more.npos; };
  return text.size() >= MinNameLength && text.size() <= MaxNameLength && IsLetter(text[0]) &&
         std::ranges::all_of(text, fits);
}

bool IsInvisible(char32_t letter) {
  static constexpr std::pair<char32_t, char32_t> unseen[] = {
      {0, 0x20},        {0x7F, 0xA0},     {0xAD, 0xAD},     {0x34F, 0x34F},   {0x61C, 0x61C},   {0x115F, 0x1160},
      {0x1680, 0x1680}, {0x17B4, 0x17B5}, {0x180B, 0x180F}, {0x2000, 0x200F}, {0x2028, 0x202F}, {0x205F, 0x206F},
      {0x2800, 0x2800}, {0x3000, 0x3000}, {0x3164, 0x3164}, {0xFE00, 0xFE0F}, {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0}};
  return std::ranges::any_of(unseen, [=](auto range) { return letter >= range.first && letter <= range.second; });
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
  std::string seen;
  while (!text.empty()) {
    std::string_view rest = text;
    if (!IsInvisible(NextCodePoint(rest))) seen += text.substr(0, text.size() - rest.size());
    text = rest;
  }
  return seen;
}

std::string Trim(std::string_view text) {
  size_t begin = text.size(), end = 0;
  for (std::string_view rest = text; !rest.empty();) {
    size_t at = text.size() - rest.size();
    if (IsInvisible(NextCodePoint(rest))) continue;
    begin = std::min(begin, at);
    end = text.size() - rest.size();
  }
  return std::string(text.substr(begin, std::max(begin, end) - begin));
}

bool IsValidText(std::string_view text, size_t longest) {
  size_t letters = 0;
  while (!text.empty()) {
    if (NextCodePoint(text) == 0 || ++letters > longest) return false;
  }
  return true;
}

std::string EscapeTags(std::string text) {
  for (size_t at = text.find('<'); at != text.npos; at = text.find('<', at + 1)) {
    char next = at + 1 < text.size() ? text[at + 1] : ' ';
    // Looks almost the same, but doesn't start a tag.
    if (IsLetter(next) || next == '/' || next == '#') text.replace(at, 1, "\u2039");
  }
  return text;
}

}  // namespace App::Usr::PlayerText
