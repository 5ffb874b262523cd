#pragma once

#include <cstdint>
#include <span>
#include <utility>

namespace App::Battle {

// A battle's random number generator. The same seed produces the same sequence on every device. In a match, both
// devices also have to draw the numbers in the same order, so AIs have their own generators.
class BattleRandom {
public:
  explicit BattleRandom(int seed) { Init(seed); }
  void Init(int seed);
  int Seed() const { return originalSeed; }
  BattleRandom CreateNewFromSameSeed() const { return BattleRandom(originalSeed); }  // Starts the sequence again.

  // Unless a comment says otherwise, each call draws exactly one number, even if only one result is possible.
  int Next();                                 // From 0 to 2147483646.
  int Next(int range);                        // Less than `range`.
  int Next(int minValue, int maxValue);       // Less than `maxValue`. Draws two numbers if the range exceeds 31 bits.
  double NextDouble();                        // Less than 1.
  void NextBytes(std::span<uint8_t> buffer);  // Draws one number for each byte.

private:
  int originalSeed = 0;
  int32_t state[56] = {};
  int firstIndex = 0;
  int secondIndex = 21;
};

namespace BattleRandomUtis {

template <class List>
void Shuffle(List& list, BattleRandom& rng) {
  for (int remaining = int(list.size()); remaining > 1; remaining--) {
    auto chosen = size_t(rng.Next(0, remaining));
    std::swap(list[chosen], list[size_t(remaining - 1)]);
  }
}

}  // namespace BattleRandomUtis

}  // namespace App::Battle
