#pragma once

#include <cstdint>
#include <vector>

#include "base/vector.h"

namespace Quillon {

// Ways around things, by how much of them lies behind: 0 is their start and 1 their end.
namespace MathHelper {

constexpr float Epsilon = 0.00001f;
inline bool IsEqual(float a, float b) { return std::abs(a - b) <= Epsilon; }

// The remainder, but a whole multiple gives `by`, not 0: the end of a round is still part of it.
float Modulo(float number, float by);

// Of `split` equal steps with pauses between them: the part of the whole that a step takes, and a pause.
struct Spliting {
  float ProgressDistribution = 1;
  float DelayDistribution = 0;
};
Spliting GetDistribution(int split, float percentDelay);

// Clockwise from the upper left corner, which is (0, 0): at one speed, or a quarter of the time for each side.
Vector2 GetRectPosition(float width, float height, float t);
Vector2 GetRectPositionUniform(float width, float height, float t);
Vector2 GetCirclePosition(float xRange, float yRange, float t);  // Clockwise from the top.

float GetLineLength(const std::vector<Vector3>& path);
// Beyond the end it goes on straight, or begins anew.
Vector3 GetLinePosition(const std::vector<Vector3>& path, float t, bool outTGoToStart, float lineLength = -1);

float AngleDirectionFromPosition(Vector2 start, Vector2 goal);  // Degrees.

}  // namespace MathHelper

namespace MathUtil {
uint8_t ConvertToByte(float part);  // 1 is 255.
}

}  // namespace Quillon
