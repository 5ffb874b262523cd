#pragma once

#include <cstdint>
#include <vector>

#include "base/vector.h"

namespace Quillon {

// Positions on closed shapes and lines. The parameter t goes from 0 at the start to 1 at the end.
namespace MathHelper {

constexpr float Epsilon = 0.00001f;
inline bool IsEqual(float a, float b) { return std::abs(a - b) <= Epsilon; }

// Returns the remainder of a division, for animations that repeat: `number` is the progress, `divisor` the length of
// one repetition. At the end of a repetition, returns `divisor` instead of 0, so that the animation reaches its end
// before it starts again. Returns 0 only if `number` or `divisor` is 0.
float Modulo(float number, float divisor);

// The timing of an animation that is divided into equal steps, with pauses between them. Both values are shares of the
// animation's duration, from 0 to 1: the length of each step, and that of each pause.
struct Spliting {
  float ProgressDistribution = 1;
  float DelayDistribution = 0;
};
// `split` is the number of steps. `percentDelay` is the share of all pauses together, from 0 to 1.
Spliting GetDistribution(int split, float percentDelay);

// Both return a point on the outline of a rectangle: clockwise from the top left corner, which is (0, 0). The first
// function moves at a constant speed, the second one takes the same time for each side.
Vector2 GetRectPosition(float width, float height, float t);
Vector2 GetRectPositionUniform(float width, float height, float t);
Vector2 GetCirclePosition(float xRange, float yRange, float t);  // Goes clockwise, starting at the top.

float GetLineLength(const std::vector<Vector3>& path);
// Returns a point on a line. If `t` is greater than 1, continues beyond the end in a straight line, or from the start
// if `outTGoToStart` is set. If `lineLength` is -1, it is calculated.
Vector3 GetLinePosition(const std::vector<Vector3>& path, float t, bool outTGoToStart, float lineLength = -1);

float AngleDirectionFromPosition(Vector2 start, Vector2 goal);  // In degrees.

}  // namespace MathHelper

namespace MathUtil {
uint8_t ConvertToByte(float share);  // Converts 0 to 1 into 0 to 255.
}

}  // namespace Quillon
