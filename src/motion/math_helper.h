#pragma once

#include <cstdint>
#include <vector>

#include "base/vector.h"

namespace Quillon {

// Positions on closed shapes and lines. The parameter t goes from 0 at the start to 1 at the end.
namespace MathHelper {

constexpr float Epsilon = 0.00001f;
inline bool IsEqual(float a, float b) { return std::abs(a - b) <= Epsilon; }

// Returns the remainder of a division. For multiples of `by`, returns `by` instead of 0, so that the end of a round
// still belongs to it.
float Modulo(float number, float divisor);

// The share of the total time that each of `split` equal steps takes, and each of the pauses between them.
struct Spliting {
  float ProgressDistribution = 1;
  float DelayDistribution = 0;
};
Spliting GetDistribution(int split, float percentDelay);

// Go clockwise around a rectangle, starting at the top left corner, which is (0, 0). The first function moves at a
// constant speed, the second one takes the same time for each side.
Vector2 GetRectPosition(float width, float height, float t);
Vector2 GetRectPositionUniform(float width, float height, float t);
Vector2 GetCirclePosition(float xRange, float yRange, float t);  // Goes clockwise, starting at the top.

float GetLineLength(const std::vector<Vector3>& path);
// Beyond the end, continues in a straight line, or from the start if `outTGoToStart` is set.
Vector3 GetLinePosition(const std::vector<Vector3>& path, float t, bool outTGoToStart, float lineLength = -1);

float AngleDirectionFromPosition(Vector2 start, Vector2 goal);  // In degrees.

}  // namespace MathHelper

namespace MathUtil {
uint8_t ConvertToByte(float part);  // Converts 0 to 1 into 0 to 255.
}

}  // namespace Quillon
