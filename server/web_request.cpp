/*
 * Splits the target of a web request into its path and parameters, and merges these with the
 * fields of a submitted form. Text is split first and decoded afterwards, so an encoded "&", "="
 * or "?" stays part of its name, value or path.
 */
#include <algorithm>
#include <cctype>

#include "server/web_server.h"

namespace Server {

namespace {

// Incomplete or invalid escapes are copied unchanged: "%4A" becomes "J" (4 * 16 + 10 = 74), but
// "%4" stays "%4".
std::string UrlDecode(std::string_view text) {
  std::string decoded;
  for (size_t i = 0; i < text.size(); i++) {
    auto hexDigitAt = [&](size_t index) {
      return index < text.size() ? std::string_view("0123456789abcdef").find(char(std::tolower(text[index])))
                                 : text.npos;
    };
    size_t high = hexDigitAt(i + 1), low = hexDigitAt(i + 2);
    if (text[i] == '+') {
      decoded += ' ';
    } else if (text[i] == '%' && high != text.npos && low != text.npos) {
      decoded += char(high * 16 + low);
      i += 2;
    } else {
      decoded += text[i];
    }
  }
  return decoded;
}

// Returns the text before and after the first separator. If there is none, the second part is empty.
std::pair<std::string_view, std::string_view> SplitAtFirst(std::string_view text, char separator) {
  size_t position = text.find(separator);
  if (position == text.npos) return {text, {}};
  return {text.substr(0, position), text.substr(position + 1)};
}

// A field without "=" gets an empty value, and a repeated name keeps its last value.
void ParseFields(std::string_view text, std::map<std::string, std::string>& fields) {
  while (!text.empty()) {
    auto [field, rest] = SplitAtFirst(text, '&');
    auto [name, value] = SplitAtFirst(field, '=');
    fields[UrlDecode(name)] = UrlDecode(value);
    text = rest;
  }
}

}  // namespace

// The form comes second, so its values replace those of the query.
WebRequest ParseRequest(std::string_view target, std::string_view form) {
  auto [path, query] = SplitAtFirst(target, '?');
  WebRequest request{.Path = UrlDecode(path)};
  ParseFields(query, request.Fields);
  ParseFields(form, request.Fields);
  return request;
}

}  // namespace Server
