#include "engine/core/noise.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "base/vector.h"

namespace Engine {

float Noise(float x, float y) {
  float left = std::floor(x), bottom = std::floor(y);
  // Gradient noise: each grid point has a gradient in a pseudorandom direction, and the values in between are
  // interpolated.
  auto cornerValue = [&](float cornerX, float cornerY) {
    // Hash the corner's coordinates, so that its gradient is always the same.
    auto hash = uint32_t(int32_t(left + cornerX)) * 374761393u + uint32_t(int32_t(bottom + cornerY)) * 668265263u;
    hash = (hash ^ hash >> 13) * 1274126177u;
    constexpr float angleStep = 9.58738e-5f;  // 2 pi / 65536: the hash selects one of 65536 directions.
    float angle = float((hash ^ hash >> 16) & 0xffff) * angleStep;
    return std::cos(angle) * (x - left - cornerX) + std::sin(angle) * (y - bottom - cornerY);
  };
  auto smooth = [](float fraction) { return fraction * fraction * fraction * (fraction * (fraction * 6 - 15) + 10); };
  float xWeight = smooth(x - left), yWeight = smooth(y - bottom);
  float height = Lerp(Lerp(cornerValue(0, 0), cornerValue(1, 0), xWeight),
                      Lerp(cornerValue(0, 1), cornerValue(1, 1), xWeight), yWeight);
  return std::clamp(0.5f + height * 0.7071f, 0.f, 1.f);  // `height` ranges from -0.7071 to 0.7071.
}

}  // namespace Engine
