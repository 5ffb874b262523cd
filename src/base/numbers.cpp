#include "base/numbers.h"

#include <charconv>
#include <cmath>
#include <limits>

namespace {

template <class Number>
std::optional<Number> ParseAs(std::string_view text) {
  constexpr std::string_view spaces = " \t\n\v\f\r";
  text.remove_prefix(std::min(text.find_first_not_of(spaces), text.size()));
  text = text.substr(0, text.find_last_not_of(spaces) + 1);
  // from_chars doesn't accept a plus sign, so remove it. Keep it in "+-1", which would otherwise be read as -1.
  if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
  if (text.find_first_not_of("+-.0123456789eE") != text.npos) return {};  // Rejects "inf" and "nan".
  Number number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size()) return {};
  return number;
}

int Saturate(double number) {
  using Limits = std::numeric_limits<int>;
  if (std::isnan(number)) return 0;
  if (number <= Limits::min()) return Limits::min();
  return number >= Limits::max() ? Limits::max() : int(number);
}

}  // namespace

std::optional<float> ParseFloat(std::string_view text) { return ParseAs<float>(text); }
std::optional<int> ParseInt(std::string_view text) { return ParseAs<int>(text); }

int Truncate(double number) { return Saturate(number); }
int RoundHalfToEven(double number) { return Saturate(std::nearbyint(number)); }
