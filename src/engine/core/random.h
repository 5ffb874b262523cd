#pragma once

#include <cstdint>
#include <random>

#include "base/error.h"
#include "base/vector.h"

namespace Engine {

// The default random number generator. Battle simulations have their own, because they must be reproducible.
class RandomSource {
public:
  void Seed(uint32_t seed) { generator.seed(seed); }
  float Float(float from, float to);    // Both limits are inclusive.
  int Int(int count);                   // From 0 to count - 1.
  const auto& Pick(const auto& list) {  // Returns a random item.
    if (list.empty()) throw Error("can't pick a random item from an empty list");
    return list[size_t(Int(int(list.size())))];
  }
  Vector2 InDisc();    // A random point in a circle with radius 1.
  Vector3 OnSphere();  // A random point on a sphere with radius 1.

private:
  std::mt19937 generator{std::random_device()()};
};
inline RandomSource Random;

}  // namespace Engine
