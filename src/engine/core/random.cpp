#include "engine/core/random.h"

#include <cmath>
#include <numbers>

namespace Engine {

float RandomSource::Float(float from, float to) {
  return from + (to - from) * (float(generator() >> 8) / float(0xffffff));
}

int RandomSource::Int(int count) { return count > 0 ? int(uint64_t(generator()) * uint64_t(count) >> 32) : 0; }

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
