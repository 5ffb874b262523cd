#include "engine/core/random.h"

#include <cmath>
#include <numbers>

namespace Engine {

float RandomSource::Float(float from, float to) {
  float fraction = float(generator() >> 8) / float(0xffffff);  // A float can represent only 24 of the 32 random bits.
  return from + (to - from) * fraction;
}

int RandomSource::Int(int count) {
  if (count <= 0) return 0;
  return int(uint64_t(generator()) * uint64_t(count) >> 32);  // Scales 32 random bits to a number from 0 to count - 1.
}

Vector2 RandomSource::InDisc() {
  // Without the square root, there would be more points near the centre.
  float angle = Float(0, 2 * std::numbers::pi_v<float>), distance = std::sqrt(Float(0, 1));
  return Vector2(std::cos(angle), std::sin(angle)) * distance;
}

Vector3 RandomSource::OnSphere() {
  float z = Float(-1, 1), angle = Float(0, 2 * std::numbers::pi_v<float>), radiusAtZ = std::sqrt(1 - z * z);
  return {std::cos(angle) * radiusAtZ, std::sin(angle) * radiusAtZ, z};
}

}  // namespace Engine
