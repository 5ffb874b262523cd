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
  std::strong_ordering CompareTo(const Version& other, Category mostSpecific) const;  // Up to that part.

  constexpr int GetHashCode() const {
    return int(((unsigned(Major) * 397 ^ unsigned(Minor)) * 397 ^ unsigned(Patch)) * 397 ^ unsigned(Build));
  }
  constexpr int GetCode() const { return Patch + Minor * 1000 + Major * 1000000; }  // For stores: 1.2.3 is 1002003.

  // One number in which later versions are greater, while each part has no more than 3 digits and the build 4.
  int64_t ToCode() const;
  static Version FromCode(int64_t code);

  std::string ToBaseString() const;                      // "1.2.3.4"
  static Version FromBaseString(std::string_view text);  // "1.2" is 1.2.0.0.

  // The first `depth` parts. The digits of `zeros` say how many each part has at least: "003" writes 1.4.005.
  // A part that is to have 5 or more is left out, but for its dot.
  std::string GetString(int depth, std::string_view prefix = "", std::string_view zeros = "") const;
};

// This client, as it introduces itself to the server.
struct Version_Platform {
  static inline ::Version GameVersion = {1, 0, 0, 0};

  static std::string Version() { return GameVersion.GetString(3, "", "003"); }
  static constexpr int BundleCode() { return 503; }
  static constexpr std::string_view Platform() { return "Android"; }
  static constexpr bool Test() { return false; }
};
