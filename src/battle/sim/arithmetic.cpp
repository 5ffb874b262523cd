#include "battle/sim/arithmetic.h"

#include <fmt/format.h>

#include <cmath>

namespace App::Battle {

int Round(float value) {
  double whole = std::floor(double(value));
  double above = double(value) - whole;
  if (above > 0.5 || (above == 0.5 && std::fmod(whole, 2.0) != 0)) whole++;
  if (!(whole >= INT32_MIN && whole <= INT32_MAX))
    throw BeyondInt(fmt::format("{} is no whole number of 32 bits.", value));
  return int(whole);
}

namespace {

// A number as the sum of two, with twice the digits. Libraries' pow differs between devices in the last bit; this one
// has more than enough of them to round the same way everywhere.
struct Wide {
  double high = 0;
  double low = 0;
};

Wide Sum(double a, double b) {
  double sum = a + b;
  double kept = sum - a;
  return {sum, (a - (sum - kept)) + (b - kept)};
}

Wide Product(double a, double b) {
  auto split = [](double value) {
    double scaled = value * 134217729.0;
    double high = scaled - (scaled - value);
    return Wide{high, value - high};
  };
  auto [aHigh, aLow] = split(a);
  auto [bHigh, bLow] = split(b);
  double product = a * b;
  return {product, ((aHigh * bHigh - product) + aHigh * bLow + aLow * bHigh) + aLow * bLow};
}

Wide operator+(Wide a, Wide b) {
  Wide sum = Sum(a.high, b.high);
  return Sum(sum.high, sum.low + a.low + b.low);
}

Wide operator*(Wide a, Wide b) {
  Wide product = Product(a.high, b.high);
  return Sum(product.high, product.low + a.high * b.low + a.low * b.high);
}

Wide operator/(Wide a, Wide b) {
  Wide result{a.high / b.high, 0};
  for (int i = 0; i < 2; i++) {
    Wide part = result * b;
    Wide rest = a + Wide{-part.high, -part.low};
    result = result + Wide{rest.high / b.high, 0};
  }
  return result;
}

constexpr Wide Ln2 = {0.693147180559945286226764, 2.319046813846299558417771e-17};

// ln x = 2 artanh((x - 1) / (x + 1)), for x near 1.
Wide Logarithm(double value) {
  int exponent = 0;
  double fraction = std::frexp(value, &exponent);
  if (fraction < 0.7071) {
    fraction *= 2;
    exponent--;
  }
  Wide ratio = Sum(fraction, -1) / Sum(fraction, 1);
  Wide square = ratio * ratio;
  Wide sum;
  for (int n = 41; n > 0; n -= 2) sum = sum * square + Wide{1, 0} / Wide{double(n), 0};
  return sum * ratio * Wide{2, 0} + Ln2 * Wide{double(exponent), 0};
}

}  // namespace

double Power(double base, double exponent) {
  Wide logarithm = Logarithm(base) * Wide{exponent, 0};
  double doublings = std::floor(logarithm.high / Ln2.high + 0.5);
  if (doublings > 1023) return HUGE_VAL;
  if (doublings < -1022) return 0;
  Wide rest = logarithm + Ln2 * Wide{-doublings, 0};
  Wide sum{1, 0};
  for (int n = 27; n > 0; n--) sum = sum * (rest / Wide{double(n), 0}) + Wide{1, 0};
  return std::ldexp(sum.high + sum.low, int(doublings));
}

}  // namespace App::Battle
