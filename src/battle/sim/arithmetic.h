#pragma once

#include <algorithm>
#include <cstdint>

#include "base/error.h"

// Every device must compute exactly the same battle, so the simulation converts numbers with these functions.
// Floating-point operations are executed in source order, and each result is rounded: the compiler flags in
// CMakeLists.txt disable optimisations that would change results.
namespace App::Battle {

// Truncates towards zero. Values outside the range of int are clamped, and NaN becomes 0.
constexpr int Truncate(float value) {
  if (!(value > -2147483648.0F)) return value <= -2147483648.0F ? INT32_MIN : 0;
  return value < 2147483648.0F ? int(value) : INT32_MAX;
}
constexpr int Truncate(double value) {
  if (!(value > -2147483649.0)) return value <= -2147483649.0 ? INT32_MIN : 0;
  return value < 2147483648.0 ? int(value) : INT32_MAX;
}

class IntOverflow : public Error {
public:
  using Error::Error;
};

// Rounds to the nearest integer, with ties to even: 2.5 becomes 2 and 3.5 becomes 4. Throws IntOverflow if the result
// doesn't fit into an int.
int Round(float value);

// Multiplies in single precision, then truncates. With double precision, Scale(0.02F, 300) would be 5 instead of 6.
constexpr int Scale(float factor, int amount) { return Truncate(factor * float(amount)); }

// Most times in the game database are in seconds. The simulation uses milliseconds.
constexpr int ToMilliseconds(float seconds) { return Truncate(seconds * 1000.0F); }

// Adds battle times and durations. The sum is clamped to the range of int, because an overflow would immediately end a
// status with unlimited duration.
constexpr int SaturatingAdd(int64_t a, int64_t b) { return int(std::clamp<int64_t>(a + b, INT32_MIN, INT32_MAX)); }

// Returns `base` to the power of `exponent`. `base` must be positive. Unlike std::pow, returns bit-identical results on
// every device.
double Power(double base, double exponent);
constexpr double Power(double base, int exponent) {  // Faster than the overload above.
  double power = 1;
  for (; exponent > 0; exponent /= 2, base *= base) {
    if (exponent % 2 == 1) power *= base;
  }
  return power;
}

}  // namespace App::Battle
