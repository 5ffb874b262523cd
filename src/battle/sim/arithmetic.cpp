#include "battle/sim/arithmetic.h"

#include <fmt/format.h>

#include <cmath>

namespace App::Battle {

int Round(float value) {
  double rounded = std::floor(double(value));
  double fraction = double(value) - rounded;
  // Round ties to even.
  if (fraction > 0.5 || (fraction == 0.5 && std::fmod(rounded, 2.0) != 0)) rounded++;
  if (!(rounded >= INT32_MIN && rounded <= INT32_MAX))
    throw IntOverflow(fmt::format("{} doesn't fit into a 32-bit integer.", value));
  return int(rounded);
}

namespace {

// A number represented as the sum of two doubles, with about twice the precision of one. The last bit of std::pow can
// differ between devices. With the additional precision, Power rounds to the same result everywhere.
struct DoubleDouble {
  double high = 0;
  double low = 0;
};

// Sum and Product are exact: `low` contains the rounding error of `high`.
DoubleDouble Sum(double a, double b) {
  double sum = a + b;
  double addedPart = sum - a;
  return {sum, (a - (sum - addedPart)) + (b - addedPart)};
}

DoubleDouble Product(double a, double b) {
  // Splits a number into two parts that are short enough to be multiplied without rounding. 134217729 is 2^27 + 1.
  auto split = [](double value) {
    double scaled = value * 134217729.0;
    double high = scaled - (scaled - value);
    return DoubleDouble{high, value - high};
  };
  auto [aHigh, aLow] = split(a);
  auto [bHigh, bLow] = split(b);
  double product = a * b;
  return {product, ((aHigh * bHigh - product) + aHigh * bLow + aLow * bHigh) + aLow * bLow};
}

DoubleDouble operator+(DoubleDouble a, DoubleDouble b) {
  DoubleDouble sum = Sum(a.high, b.high);
  return Sum(sum.high, sum.low + a.low + b.low);
}

DoubleDouble operator*(DoubleDouble a, DoubleDouble b) {
  DoubleDouble product = Product(a.high, b.high);
  return Sum(product.high, product.low + a.high * b.low + a.low * b.high);
}

// Long division: starts with the quotient of the high parts, and refines it twice by dividing the remainder.
DoubleDouble operator/(DoubleDouble a, DoubleDouble b) {
  DoubleDouble quotient{a.high / b.high, 0};
  for (int i = 0; i < 2; i++) {
    DoubleDouble product = quotient * b;
    DoubleDouble remainder = a + DoubleDouble{-product.high, -product.low};
    quotient = quotient + DoubleDouble{remainder.high / b.high, 0};
  }
  return quotient;
}

constexpr DoubleDouble Ln2 = {0.693147180559945286226764, 2.319046813846299558417771e-17};

// Uses ln x = 2 artanh((x - 1) / (x + 1)). The series for artanh is only precise for x near 1, so this function first
// splits off a power of two.
DoubleDouble Logarithm(double value) {
  int exponent = 0;
  double fraction = std::frexp(value, &exponent);
  if (fraction < 0.7071) {  // The square root of 1/2. Keeps the fraction as close to 1 as possible.
    fraction *= 2;
    exponent--;
  }
  DoubleDouble ratio = Sum(fraction, -1) / Sum(fraction, 1);
  DoubleDouble square = ratio * ratio;
  DoubleDouble sum;
  // Evaluates the series with Horner's method, starting with the smallest term that affects the result.
  for (int n = 41; n > 0; n -= 2) sum = sum * square + DoubleDouble{1, 0} / DoubleDouble{double(n), 0};
  return sum * ratio * DoubleDouble{2, 0} + Ln2 * DoubleDouble{double(exponent), 0};
}

}  // namespace

// Computes the power as 2^doublings * e^remainder. The second factor is computed with a Taylor series.
double Power(double base, double exponent) {
  DoubleDouble logarithm = Logarithm(base) * DoubleDouble{exponent, 0};
  double doublings = std::floor(logarithm.high / Ln2.high + 0.5);
  // The result is too large or too small for a double.
  if (doublings > 1023) return HUGE_VAL;
  if (doublings < -1022) return 0;
  DoubleDouble remainder = logarithm + Ln2 * DoubleDouble{-doublings, 0};
  DoubleDouble sum{1, 0};
  // Evaluates the series with Horner's method, starting with the smallest term that affects the result.
  for (int n = 27; n > 0; n--) sum = sum * (remainder / DoubleDouble{double(n), 0}) + DoubleDouble{1, 0};
  return std::ldexp(sum.high + sum.low, int(doublings));
}

}  // namespace App::Battle
