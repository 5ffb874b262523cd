#pragma once

#include <optional>
#include <string_view>

// These functions are independent of the device's locale. They accept surrounding whitespace and a sign, and return
// nullopt for anything that isn't a number.
std::optional<float> ParseFloat(std::string_view text);  // "1.5", " -7e0 "
std::optional<int> ParseInt(std::string_view text);

// Convert a number to an integer. Truncate rounds towards zero. RoundHalfToEven rounds to the nearest integer: 2.6 to
// 3, and both 1.5 and 2.5 to 2. Numbers outside the range of int are clamped to it. NaN becomes 0.
int Truncate(double number);
int RoundHalfToEven(double number);
