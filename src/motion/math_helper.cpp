/*
 * Calculates positions on rectangles, ellipses and polylines from a progress value, along with
 * step timing, angles and byte conversion. The functions keep no state between calls. The
 * rectangle functions and looping lines share Modulo, so they all treat the end of a loop the same
 * way.
 */
#include "motion/math_helper.h"

#include <algorithm>

namespace Quillon {

float MathHelper::Modulo(float number, float divisor) {
  if (number == 0 || divisor == 0) return 0;
  float remainder = std::fmod(number, divisor);
  // Modulo(2.25, 1) is 0.25 and Modulo(2, 1) is 1. Remainders within Epsilon of the divisor also
  // count as the end, which absorbs rounding errors. A negative number gives a negative remainder.
  return remainder == 0 || remainder + Epsilon >= divisor ? divisor : remainder;
}

MathHelper::Spliting MathHelper::GetDistribution(int split, float percentDelay) {
  // A single step has no pauses, so it takes the whole duration and `percentDelay` is ignored.
  // This also avoids dividing by 0 below.
  if (split <= 1) return {};
  // There is one pause fewer than steps. With 4 steps and a delay of 0.3, steps take 0.175 and
  // pauses 0.1: 4 * 0.175 + 3 * 0.1 = 1.
  return {(1 - percentDelay) / float(split), percentDelay / float(split - 1)};
}

Vector2 MathHelper::GetRectPosition(float width, float height, float t) {
  if (width == 0) width = 0.0001f;  // Avoids divisions by 0.
  if (height == 0) height = 0.0001f;
  float progress = Modulo(t, 1);
  float perimeter = 2 * (width + height);
  // Each side gets its share of the progress by length. For 30 x 10 the shares are 0.375 and
  // 0.125, so t = 0.4375 is half way down the right side, at (30, -5).
  float widthShare = width / perimeter, heightShare = height / perimeter;
  if (progress < widthShare) return {width * progress / widthShare, 0};
  if (progress < widthShare + heightShare) return {width, -height * (progress - widthShare) / heightShare};
  if (progress < 2 * widthShare + heightShare)
    return {width * (1 - (progress - widthShare - heightShare) / widthShare), -height};
  return {0, -height * (1 - (progress - 2 * widthShare - heightShare) / heightShare)};
}

Vector2 MathHelper::GetRectPositionUniform(float width, float height, float t) {
  float progress = Modulo(t, 1);
  if (progress < 0.25f) return {4 * progress * width, 0};
  if (progress < 0.5f) return {width, -4 * (progress - 0.25f) * height};
  if (progress < 0.75f) return {(1 - 4 * (progress - 0.5f)) * width, -height};
  return {0, -(1 - 4 * (progress - 0.75f)) * height};
}

Vector2 MathHelper::GetCirclePosition(float xRange, float yRange, float t) {
  constexpr float fullTurn = 6.28f;
  return {std::sin(fullTurn * t) * xRange, std::cos(fullTurn * t) * yRange};
}

float MathHelper::GetLineLength(const std::vector<Vector3>& path) {
  float length = 0;
  for (size_t i = 1; i < path.size(); i++) length += (path[i] - path[i - 1]).Length();
  return length;
}

Vector3 MathHelper::GetLinePosition(const std::vector<Vector3>& path, float t, bool outTGoToStart, float lineLength) {
  if (path.empty()) return {};
  // A caller that needs many points can pass the length to avoid measuring the path each time. It
  // must match `path`, because `distance` is derived from it.
  if (lineLength == -1) lineLength = GetLineLength(path);  // Not given by the caller.
  if (lineLength == 0) return path.front();
  float distance = lineLength * t, passedLength = 0;
  if (outTGoToStart) distance = Modulo(distance, lineLength);  // Start over after the end.
  // For (0, 0), (3, 0), (3, 4) and t = 0.5, the distance is 3.5. The first segment uses up 3, so
  // the result is an eighth along the second, at (3, 0.5).
  for (size_t i = 1; i < path.size(); i++) {
    float segmentLength = (path[i] - path[i - 1]).Length();
    // Beyond the end, extend the last segment.
    bool isBeyondEnd = i + 1 == path.size() && distance >= lineLength;
    // Two equal neighbouring points make a segment of length 0, which must not be used as a
    // divisor.
    if (passedLength + segmentLength >= distance || isBeyondEnd)
      return segmentLength == 0 ? path[i - 1] : Lerp(path[i - 1], path[i], (distance - passedLength) / segmentLength);
    passedLength += segmentLength;
  }
  // Reached, for example, if the given `lineLength` is longer than the path and `distance` lies
  // between the two lengths.
  return path.back();
}

float MathHelper::AngleDirectionFromPosition(Vector2 start, Vector2 goal) {
  constexpr float degreesPerRadian = 57.29578f;
  return std::atan2(goal.y - start.y, goal.x - start.x) * degreesPerRadian;
}

// Clamps first because converting an out-of-range float to uint8_t is undefined. Fractions are cut
// off, so 0.5 becomes 127.
uint8_t MathUtil::ConvertToByte(float share) { return uint8_t(std::clamp(share, 0.f, 1.f) * 255); }

}  // namespace Quillon
