#pragma once

#include <cstdint>
#include <random>

#include "base/error.h"
#include "base/vector.h"

namespace Engine {

// The one source of chance for all that is only seen and heard. Battles have their own.
class RandomSource {
public:
  void Seed(uint32_t seed) { generator.seed(seed); }
  float Float(float from, float to);    // Both ends included.
  int Int(int below);                   // From 0 on.
  const auto& Pick(const auto& list) {  // One of them.
    if (list.empty()) throw Error("expected a list with something to choose from");
    return list[size_t(Int(int(list.size())))];
  }
  Vector2 InDisc();  // Anywhere within 1 of the middle.
  Vector3 OnSphere();

private:
  std::mt19937 generator{std::random_device()()};
};
inline RandomSource Random;

}  // namespace Engine
