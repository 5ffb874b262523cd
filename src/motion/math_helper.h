#pragma once

#include <cstdint>
#include <vector>

#include "base/vector.h"

namespace Quillon {

// Helpers for animations along shapes and lines. The parameter `t` goes from 0 at the start to 1 at the end.
namespace MathHelper {

constexpr float Epsilon = 0.00001f;
inline bool IsEqual(float a, float b) { return std::abs(a - b) <= Epsilon; }

// A modulo for looping animations: `number` is the progress, and `divisor` is the length of one loop. At the end of a
// loop, returns `divisor` instead of 0, so that the animation reaches its end before it starts over. Returns 0 only if
// `number` or `divisor` is 0.
float Modulo(float number, float divisor);

// The timing of an animation with equal steps and pauses between them: the length of each step and the length of each
// pause, as fractions of the animation's duration.
struct Spliting {
  float ProgressDistribution = 1;
  float DelayDistribution = 0;
};
// `split` is the number of steps. `percentDelay` is the total length of all pauses, as a fraction of the duration.
Spliting GetDistribution(int split, float percentDelay);

// Both functions return a point on the outline of a rectangle, going clockwise from the top-left corner at (0, 0).
// GetRectPosition moves at a constant speed. GetRectPositionUniform takes the same time for each side.
Vector2 GetRectPosition(float width, float height, float t);
Vector2 GetRectPositionUniform(float width, float height, float t);
Vector2 GetCirclePosition(float xRange, float yRange, float t);  // Goes clockwise, starting at the top.

float GetLineLength(const std::vector<Vector3>& path);
// Returns a point on a polyline. If `t` is greater than 1, extends the last segment, or starts over if `outTGoToStart`
// is set. If `lineLength` is -1, it is calculated.
Vector3 GetLinePosition(const std::vector<Vector3>& path, float t, bool outTGoToStart, float lineLength = -1);

float AngleDirectionFromPosition(Vector2 start, Vector2 goal);  // In degrees.

}  // namespace MathHelper

namespace MathUtil {
uint8_t ConvertToByte(float share);  // Maps [0, 1] to [0, 255].
}

}  // namespace Quillon
