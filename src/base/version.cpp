/*
 * Converts versions to and from numbers and text, and compares them down to a chosen part. Every
 * conversion handles the parts in the order Major, Minor, Patch, Build. ToCode and FromCode share
 * the factors below and have to change together.
 */
#include "base/version.h"

#include <algorithm>
#include <array>

#include "base/numbers.h"

constexpr int64_t majorFactor = 10'000'000'000;
constexpr int64_t minorFactor = 10'000'000;
constexpr int64_t patchFactor = 10'000;

std::strong_ordering Version::CompareTo(const Version& other, Category mostSpecific) const {
  const std::array parts = {Major, Minor, Patch, Build};
  const std::array otherParts = {other.Major, other.Minor, other.Patch, other.Build};
  // The category doubles as an index: Patch is 2, so three parts are compared and Build is
  // ignored.
  size_t count = std::min(size_t(mostSpecific), parts.size() - 1) + 1;
  return std::lexicographical_compare_three_way(parts.begin(), parts.begin() + count, otherParts.begin(),
                                                otherParts.begin() + count);
}

int64_t Version::ToCode() const { return Major * majorFactor + Minor * minorFactor + Patch * patchFactor + Build; }

Version Version::FromCode(int64_t code) {
  return {int(code / majorFactor), int(code % majorFactor / minorFactor), int(code % minorFactor / patchFactor),
          int(code % patchFactor)};
}

std::string Version::ToBaseString() const { return GetString(4); }

Version Version::FromBaseString(std::string_view text) {
  Version version;
  for (int* part : {&version.Major, &version.Minor, &version.Patch, &version.Build}) {
    size_t end = text.find('.');
    auto number = ParseInt(text.substr(0, end));
    if (!number) throw Error("expected a version such as 1.2.3, found \"" + std::string(text) + "\"");
    *part = *number;
    if (end == text.npos) break;
    text.remove_prefix(end + 1);
  }
  return version;
}

// Each digit of `zeros` is the minimum number of digits for the corresponding part. If it is 5 or more, the part is
// left out.
std::string Version::GetString(int depth, std::string_view prefix, std::string_view zeros) const {
  std::string text(prefix);
  const int parts[] = {Major, Minor, Patch, Build};
  for (size_t i = 0; i < size_t(std::clamp(depth, 0, 4)); i++) {
    if (i > 0) text += '.';
    int minDigits = i < zeros.size() ? zeros[i] - '0' : 0;
    if (minDigits > 4) continue;
    // With minDigits = 3, 5 is below both 10 and 100 and becomes 005, while 42 is only below 100
    // and becomes 042.
    for (int limit = 10; minDigits > 1; minDigits--, limit *= 10) {  // Adds a zero for each missing digit.
      if (parts[i] < limit) text += '0';
    }
    text += std::to_string(parts[i]);
  }
  return text;
}
