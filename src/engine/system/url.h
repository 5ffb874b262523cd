#pragma once

#include <string>
#include <string_view>

namespace Engine {

// An address in its pieces. What isn't one is an Error.
struct Url {
  std::string Scheme;
  std::string Host;
  std::string Port;  // The scheme's own when the address names none.
  std::string Path;  // With the query: "/battle?key=1".

  static Url Parse(std::string_view text);
};

std::string UrlEncode(std::string_view text);  // For one value of a query or form: "a b/c" is "a%20b%2Fc".
std::string UrlDecode(std::string_view text);  // What stood in a query; "+" is a blank there.
std::string CleanUrl(std::string_view url);    // Encodes only what no address may contain: blanks, "é", "<".

}  // namespace Engine
