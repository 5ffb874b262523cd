#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

#include "base/error.h"

struct Version {
  int Major = 0;
  int Minor = 0;
  int Patch = 0;
  int Build = 0;

  constexpr auto operator<=>(const Version&) const = default;
  enum class Category { Major, Minor, Patch, Build };
  // Compares the versions up to and including the part `mostSpecific`.
  std::strong_ordering CompareTo(const Version& other, Category mostSpecific) const;

  constexpr int GetHashCode() const {
    return int(((unsigned(Major) * 397 ^ unsigned(Minor)) * 397 ^ unsigned(Patch)) * 397 ^ unsigned(Build));
  }
  constexpr int GetCode() const { return Patch + Minor * 1000 + Major * 1000000; }  // 1.2.3 is 1002003.

  // Encodes the version as a number that is greater for later versions. Minor and Patch can have up to 3 digits, Build
  // up to 4.
  int64_t ToCode() const;
  static Version FromCode(int64_t code);

  std::string ToBaseString() const;                      // "1.2.3.4"
  static Version FromBaseString(std::string_view text);  // "1.2" is read as 1.2.0.0.

  // Writes the first `depth` parts. Each digit of `zeros` is the minimum number of digits for the corresponding part:
  // with "003", 1.4.5 is written as 1.4.005. If the minimum is 5 or more, only the dot before that part is written.
  std::string GetString(int depth, std::string_view prefix = "", std::string_view zeros = "") const;
};

// The version and platform that the game reports to the server.
struct Version_Platform {
  static inline ::Version GameVersion = {1, 0, 0, 0};

  static std::string Version() { return GameVersion.GetString(3, "", "003"); }
  static constexpr int BundleCode() { return 503; }
  static constexpr std::string_view Platform() { return "Android"; }
  static constexpr bool Test() { return false; }
};
