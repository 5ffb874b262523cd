#include "battle/sim/random.h"

#include <fmt/format.h>

#include "base/error.h"

namespace App::Battle {

namespace {

constexpr int32_t Modulus = 2147483647;
constexpr int32_t SeedBase = 161803398;

// Subtracts with wrap-around instead of undefined behaviour. Large seeds do cause overflow, and the sequence depends on
// the wrapped result.
int32_t WrappingSubtract(int32_t a, int32_t b) { return int32_t(uint32_t(a) - uint32_t(b)); }

int32_t WrapNegative(int32_t value) { return value < 0 ? value + Modulus : value; }

}  // namespace

// Initialises the state of a lagged Fibonacci generator, which uses the indices from 1 to 55. The constants are part of
// the algorithm: if they changed, the same seed would lead to a different battle.
void BattleRandom::Init(int seed) {
  originalSeed = seed;
  int32_t magnitude = seed == INT32_MIN ? Modulus : std::abs(seed);
  int32_t previous = WrappingSubtract(SeedBase, magnitude);
  int32_t next = 1;
  state[55] = previous;
  for (int i = 1; i < 55; i++) {
    int index = 21 * i % 55;  // Visits each index from 1 to 54 once, in a scattered order.
    state[index] = next;
    next = WrapNegative(WrappingSubtract(previous, next));
    previous = state[index];
  }
  // Mix the state. Otherwise, similar seeds would initially produce similar numbers.
  for (int round = 0; round < 4; round++) {
    for (int i = 1; i < 56; i++) state[i] = WrapNegative(WrappingSubtract(state[i], state[1 + (i + 30) % 55]));
  }
  firstIndex = 0;
  secondIndex = 21;
}

// Returns the next random number. Each number is the difference of two earlier ones. Index 0 isn't used.
int BattleRandom::Next() {
  if (++firstIndex == 56) firstIndex = 1;
  if (++secondIndex == 56) secondIndex = 1;
  int32_t number = WrappingSubtract(state[firstIndex], state[secondIndex]);
  if (number == Modulus) number--;  // NextDouble has to stay below 1.
  state[firstIndex] = WrapNegative(number);
  return state[firstIndex];
}

double BattleRandom::NextDouble() { return Next() * (1.0 / Modulus); }

int BattleRandom::Next(int range) {
  if (range < 0) throw Error(fmt::format("Can't choose a random number below {}.", range));
  return int(NextDouble() * range);
}

int BattleRandom::Next(int minValue, int maxValue) {
  if (minValue > maxValue) throw Error(fmt::format("Can't choose a random number from {} to {}.", minValue, maxValue));
  int64_t rangeSize = int64_t{maxValue} - minValue;
  if (rangeSize <= Modulus) return int(NextDouble() * double(rangeSize)) + minValue;
  constexpr double largest = Modulus - 1;
  double number = Next();  // One number has 31 bits. A second one determines the sign.
  if (Next() % 2 == 0) number = -number;
  double fraction = (number + largest) / (2 * largest + 1);  // From 0 to less than 1.
  return int(int64_t(fraction * double(rangeSize)) + minValue);
}

void BattleRandom::NextBytes(std::span<uint8_t> buffer) {
  for (uint8_t& byte : buffer) byte = uint8_t(Next());
}

}  // namespace App::Battle
