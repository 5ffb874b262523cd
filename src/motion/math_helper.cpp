#include "motion/math_helper.h"

#include <algorithm>

namespace Quillon {

float MathHelper::Modulo(float number, float by) {
  if (number == 0 || by == 0) return 0;
  float rest = std::fmod(number, by);
  return rest == 0 || rest + Epsilon >= by ? by : rest;
}

MathHelper::Spliting MathHelper::GetDistribution(int split, float percentDelay) {
  if (split <= 1) return {};
  return {(1 - percentDelay) / float(split), percentDelay / float(split - 1)};
}

Vector2 MathHelper::GetRectPosition(float width, float height, float t) {
  if (width == 0) width = 0.0001f;
  if (height == 0) height = 0.0001f;
  float m = Modulo(t, 1), around = 2 * (width + height);
  float a = width / around, b = height / around;
  if (m < a) return {width * m / a, 0};
  if (m < a + b) return {width, -height * (m - a) / b};
  if (m < 2 * a + b) return {width * (1 - (m - a - b) / a), -height};
  return {0, -height * (1 - (m - 2 * a - b) / b)};
}

Vector2 MathHelper::GetRectPositionUniform(float width, float height, float t) {
  float m = Modulo(t, 1);
  if (m < 0.25f) return {4 * m * width, 0};
  if (m < 0.5f) return {width, -4 * (m - 0.25f) * height};
  if (m < 0.75f) return {(1 - 4 * (m - 0.5f)) * width, -height};
  return {0, -(1 - 4 * (m - 0.75f)) * height};
}

Vector2 MathHelper::GetCirclePosition(float xRange, float yRange, float t) {
  constexpr float round = 6.28f;
  return {std::sin(round * t) * xRange, std::cos(round * t) * yRange};
}

float MathHelper::GetLineLength(const std::vector<Vector3>& path) {
  float length = 0;
  for (size_t i = 1; i < path.size(); i++) length += (path[i] - path[i - 1]).Length();
  return length;
}

Vector3 MathHelper::GetLinePosition(const std::vector<Vector3>& path, float t, bool outTGoToStart, float lineLength) {
  if (path.empty()) return {};
  if (lineLength == -1) lineLength = GetLineLength(path);
  if (lineLength == 0) return path.front();
  float way = lineLength * t, behind = 0;
  if (outTGoToStart) way = Modulo(way, lineLength);
  for (size_t i = 1; i < path.size(); i++) {
    float segment = (path[i] - path[i - 1]).Length();
    bool isLast = i + 1 == path.size() && way >= lineLength;
    if (behind + segment >= way || isLast)
      return segment == 0 ? path[i - 1] : Lerp(path[i - 1], path[i], (way - behind) / segment);
    behind += segment;
  }
  return path.back();
}

float MathHelper::AngleDirectionFromPosition(Vector2 start, Vector2 goal) {
  return std::atan2(goal.y - start.y, goal.x - start.x) * 57.29578f;
}

uint8_t MathUtil::ConvertToByte(float part) { return uint8_t(std::clamp(part, 0.f, 1.f) * 255); }

}  // namespace Quillon
