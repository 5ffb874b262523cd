#pragma once

#include <cstdint>
#include <span>
#include <utility>

namespace App::Battle {

// The only chance in a battle. The same seed gives the same numbers on every device, and both players of a match draw
// them in the same order. An AI draws from a generator of its own, so that it never shifts the battle's.
class BattleRandom {
public:
  explicit BattleRandom(int seed) { Init(seed); }
  void Init(int seed);
  BattleRandom CreateNewFromSameSeed() const { return BattleRandom(originalSeed); }  // From the beginning again.

  // Each call is one draw, also when its answer needs no chance.
  int Next();                            // Up to 2147483646.
  int Next(int range);                   // Below range.
  int Next(int minValue, int maxValue);  // Below maxValue. Two draws beyond 31 bits.
  double NextDouble();                   // Below 1.
  void NextBytes(std::span<uint8_t> buffer);

private:
  int originalSeed = 0;
  int32_t state[56] = {};
  int first = 0;
  int second = 21;
};

namespace BattleRandomUtis {

template <class List>
void Shuffle(List& list, BattleRandom& rng) {
  for (int left = int(list.size()); left > 1;) {
    auto chosen = size_t(rng.Next(0, left));
    std::swap(list[chosen], list[size_t(--left)]);
  }
}

}  // namespace BattleRandomUtis

}  // namespace App::Battle
