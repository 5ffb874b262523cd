#pragma once

#include <algorithm>
#include <cstdint>

#include "base/error.h"

// Every device must compute the same battle, so the simulation turns numbers into others only in these ways. All of it
// is single precision, rounded after each operation in the written order; the build forbids anything cleverer.
namespace App::Battle {

// Toward zero. What no int can hold becomes the nearest that can, and no number at all is 0.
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

// To the nearest whole number, halves to the even one: 2.5 is 2 and 3.5 is 4. Throws IntOverflow for what no int can
// hold.
int Round(float value);

// A part or a multiple of a whole number: 0.02 of 300 is 6.
constexpr int Scale(float factor, int amount) { return Truncate(factor * float(amount)); }

// The data speaks of seconds, the battle counts milliseconds.
constexpr int ToMilliseconds(float seconds) { return Truncate(seconds * 1000.0F); }

// Battle times and durations. What lasts longer than an int can count lasts for ever, not less than nothing.
constexpr int SaturatingAdd(int64_t a, int64_t b) { return int(std::clamp<int64_t>(a + b, INT32_MIN, INT32_MAX)); }

// For a base above 0; the same to the last bit wherever it runs.
double Power(double base, double exponent);
constexpr double Power(double base, int exponent) {  // The quick one.
  double power = 1;
  for (; exponent > 0; exponent /= 2, base *= base) {
    if (exponent % 2 == 1) power *= base;
  }
  return power;
}

}  // namespace App::Battle
