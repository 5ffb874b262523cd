#pragma once

#include <string>
#include <string_view>

namespace Engine {

// The parts of a URL. Parse throws if the text isn't a valid URL.
struct Url {
  std::string Scheme;
  std::string Host;
  std::string Port;  // The scheme's default port if the URL doesn't contain one.
  std::string Path;  // Includes the query: "/battle?key=1".

  static Url Parse(std::string_view text);
};

std::string UrlEncode(std::string_view text);  // Encodes a single query or form value: "a b/c" becomes "a%20b%2Fc".
std::string UrlDecode(std::string_view text);  // Decodes text from a query, in which "+" is a space.
std::string CleanUrl(std::string_view url);    // Encodes only characters that a URL can't contain: spaces, "é", "<".

}  // namespace Engine
