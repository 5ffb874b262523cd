#include "base/text.h"

#include "base/numbers.h"

namespace Extensions {

namespace {

bool IsUpper(char c) { return c >= 'A' && c <= 'Z'; }
bool IsLower(char c) { return c >= 'a' && c <= 'z'; }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }
char Upper(char c) { return IsLower(c) ? char(c - 32) : c; }
char Lower(char c) { return IsUpper(c) ? char(c + 32) : c; }

}  // namespace

std::string ToLower(std::string_view text) {
  std::string lower(text);
  std::ranges::transform(lower, lower.begin(), Lower);
  return lower;
}

bool EqualsIgnoreCase(std::string_view a, std::string_view b) {
  return std::ranges::equal(a, b, [](char x, char y) { return Lower(x) == Lower(y); });
}

// Converts Latin letters to lower case and strips their accents. Leaves other characters unchanged.
static std::string FoldAccents(std::string_view text) {
  constexpr std::string_view baseLetters =  // The replacements for U+00C0 to U+017F.
      "aaaaaaaceeeeiiiidnooooo ouuuuytsaaaaaaaceeeeiiiidnooooo ouuuuyty"
      "aaaaaaccccccccddddeeeeeeeeeegggggggghhhhiiiiiiiiiiiijjkkkllllllllll"
      "nnnnnnnnnoooooooorrrrrrssssssssttttttuuuuuuuuuuuuwwyyyzzzzzzs";
  std::string folded;
  for (size_t i = 0; i < text.size(); i++) {
    auto byte = uint8_t(text[i]);
    // In UTF-8, U+00C0 to U+017F consist of two bytes, and the first one is 0xC3, 0xC4 or 0xC5.
    bool hasBaseLetter = byte >= 0xC3 && byte <= 0xC5 && i + 1 < text.size();
    if (!hasBaseLetter) {
      folded += Lower(text[i]);
      continue;
    }
    i++;
    auto secondByte = uint8_t(text[i]);
    folded += baseLetters[(byte - 0xC3u) * 64 + (secondByte & 0x3F)];
  }
  return folded;
}

std::strong_ordering CompareAlphabetically(std::string_view a, std::string_view b) {
  std::strong_ordering order = FoldAccents(a) <=> FoldAccents(b);
  return order != 0 ? order : a <=> b;
}

bool Contains(std::string_view source, std::string_view sought, bool ignoreCase) {
  if (!ignoreCase) return source.find(sought) != source.npos;
  auto isSame = [](char a, char b) { return Lower(a) == Lower(b); };
  return sought.empty() ||
         std::search(source.begin(), source.end(), sought.begin(), sought.end(), isSame) != source.end();
}

std::string Combine(std::initializer_list<std::string_view> parts) {
  std::string path;
  bool isFirst = true;
  for (std::string_view part : parts) {
    if (isFirst) {
      path = part;
      isFirst = false;
      continue;
    }
    path.resize(path.find_last_not_of('/') + 1);
    part.remove_prefix(std::min(part.find_first_not_of('/'), part.size()));
    path.append("/").append(part);
  }
  return path;
}

std::string GetFilename(std::string_view path, char separator) {
  return std::string(path.substr(path.rfind(separator) + 1));
}

std::string RemoveExtension(std::string_view path) { return std::string(path.substr(0, path.rfind('.'))); }

std::string RemoveDigits(std::string_view text) {
  std::string withoutDigits(text);
  std::erase_if(withoutDigits, IsDigit);
  return withoutDigits;
}

std::vector<std::string> SplitCsvLine(std::string_view line, char separator) {
  std::vector<std::string> fields;
  bool isLast = line.empty();
  while (!isLast) {
    bool isQuoted = line.starts_with('"');
    if (isQuoted) line.remove_prefix(1);
    // A quoted field can contain separators. It ends at the first quote that is followed by a separator.
    std::string fieldEnd = isQuoted ? std::string{'"', separator} : std::string{separator};
    size_t length = line.find(fieldEnd);
    isLast = length == line.npos;
    std::string_view field = line.substr(0, length);
    if (isLast && isQuoted && field.ends_with('"')) field.remove_suffix(1);
    fields.emplace_back(field);
    if (!isLast) line.remove_prefix(length + fieldEnd.size());
  }
  return fields;
}

std::string Nicify(std::string_view identifier) {
  std::string words;
  for (char c : identifier) {
    if (c == '_') c = ' ';
    if (IsUpper(c) && !words.empty() && words.back() != ' ') words += ' ';
    words += words.empty() || words.back() == ' ' ? Upper(c) : c;
  }
  return words;
}

int GetIndexInBracket(std::string_view name) {
  size_t open = name.rfind('[');
  size_t close = name.rfind(']');
  if (open != name.npos && close != name.npos && open < close) {
    if (auto index = ParseInt(name.substr(open + 1, close - open - 1))) return *index;
  }
  throw Error("expected a number in brackets in \"" + std::string(name) + "\"");
}

}  // namespace Extensions
