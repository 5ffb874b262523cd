#include "engine/core/noise.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "base/vector.h"

namespace Engine {

float Noise(float x, float y) {
  float left = std::floor(x), bottom = std::floor(y);
  // Gradient noise: each corner of the grid has a slope in a random direction, and the values in between are
  // interpolated.
  auto corner = [&](float dx, float dy) {
    auto hash = uint32_t(int32_t(left + dx)) * 374761393u + uint32_t(int32_t(bottom + dy)) * 668265263u;
    hash = (hash ^ hash >> 13) * 1274126177u;
    constexpr float fullTurn = 9.58738e-5f;  // 2 pi / 65536.
    float angle = float((hash ^ hash >> 16) & 0xffff) * fullTurn;
    return std::cos(angle) * (x - left - dx) + std::sin(angle) * (y - bottom - dy);
  };
  auto smooth = [](float t) { return t * t * t * (t * (t * 6 - 15) + 10); };
  float xWeight = smooth(x - left), yWeight = smooth(y - bottom);
  float height = Lerp(Lerp(corner(0, 0), corner(1, 0), xWeight), Lerp(corner(0, 1), corner(1, 1), xWeight), yWeight);
  return std::clamp(0.5f + height * 0.7071f, 0.f, 1.f);
}

}  // namespace Engine
