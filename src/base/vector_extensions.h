/*
 * Builds on the basic vector types with free functions that take values and return changed copies,
 * leaving their arguments alone. A macro generates the families that change single components, and
 * their versions for several components chain the ones for a single component. The scalar Clamp is
 * the base of the clamping functions for vectors, colours and rectangles. The geometric helpers
 * project points on lines with Dot, and some of them expect a direction of length 1.
 */
#pragma once

#include <algorithm>
#include <cmath>

#include "base/color.h"
#include "base/vector.h"

// Less common operations on vectors, colours and ranges.

// Limits the value to the range from `min` to `max`. If `min` is greater than `max`, values below `min` become `min`.
constexpr float Clamp(float value, float min, float max) {
  // The lower limit is tested first, which decides the result if the limits are swapped. NaN fails
  // both tests and is returned unchanged.
  if (value < min) return min;
  return value > max ? max : value;
}

// Defines functions that return a copy of a vector with some components replaced, increased, multiplied or clamped to
// {min, max}: WithXZ(v, 1, 3), WithAddY(v, 2), WithMultAll(v, 1, 2, 3), ClampX(v, {0, 1}).
#define WITH_COMPONENTS(With, By, change)                                                            \
  constexpr Vector3 With##X(Vector3 v, By by) { return {change(v.x, by), v.y, v.z}; }                \
  constexpr Vector3 With##Y(Vector3 v, By by) { return {v.x, change(v.y, by), v.z}; }                \
  constexpr Vector3 With##Z(Vector3 v, By by) { return {v.x, v.y, change(v.z, by)}; }                \
  constexpr Vector3 With##XY(Vector3 v, By x, By y) { return With##Y(With##X(v, x), y); }            \
  constexpr Vector3 With##XZ(Vector3 v, By x, By z) { return With##Z(With##X(v, x), z); }            \
  constexpr Vector3 With##YZ(Vector3 v, By y, By z) { return With##Z(With##Y(v, y), z); }            \
  constexpr Vector3 With##All(Vector3 v, By x, By y, By z) { return With##X(With##YZ(v, y, z), x); } \
  constexpr Vector3 With##All(Vector3 v, By all) { return With##All(v, all, all, all); }             \
  constexpr Vector2 With##X(Vector2 v, By by) { return {change(v.x, by), v.y}; }                     \
  constexpr Vector2 With##Y(Vector2 v, By by) { return {v.x, change(v.y, by)}; }                     \
  constexpr Vector2 With##All(Vector2 v, By x, By y) { return With##Y(With##X(v, x), y); }           \
  constexpr Vector2 With##All(Vector2 v, By all) { return With##All(v, all, all); }
// This change ignores the old value, while the ones below combine it with the argument. For
// example, WithAddY({1, 2, 3}, 2) is {1, 4, 3}.
WITH_COMPONENTS(With, float, [](float, float to) { return to; })
WITH_COMPONENTS(WithAdd, float, [](float old, float by) { return old + by; })
WITH_COMPONENTS(WithMult, float, [](float old, float by) { return old * by; })
WITH_COMPONENTS(Clamp, Vector2, [](float old, Vector2 range) { return Clamp(old, range.x, range.y); })
#undef WITH_COMPONENTS
constexpr Vector4 WithX(Vector4 v, float x) { return {x, v.y, v.z, v.w}; }
constexpr Vector4 WithY(Vector4 v, float y) { return {v.x, y, v.z, v.w}; }
constexpr Vector4 WithZ(Vector4 v, float z) { return {v.x, v.y, z, v.w}; }
constexpr Vector4 WithW(Vector4 v, float w) { return {v.x, v.y, v.z, w}; }

constexpr Vector3 MultiplyElementWise(Vector3 a, Vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
constexpr Vector3 DivideElementWise(Vector3 a, Vector3 b) { return {a.x / b.x, a.y / b.y, a.z / b.z}; }
// Without this overload, two Vector2 arguments would convert to Vector3, and z would be 0 / 0,
// which is NaN. Here z is simply 0.
constexpr Vector3 DivideElementWise(Vector2 a, Vector2 b) { return {a.x / b.x, a.y / b.y}; }
// `t` is a fraction of the way and not a distance: from {0, 0} to {10, 0}, 0.3 gives {3, 0}.
constexpr Vector3 Towards(Vector3 a, Vector3 b, float t) { return Lerp(a, b, t); }
constexpr Vector3 InBetween(Vector3 a, Vector3 b) { return Lerp(a, b, 0.5f); }
inline float MinAbsComponent(Vector3 v) { return std::min({std::abs(v.x), std::abs(v.y), std::abs(v.z)}); }

constexpr Color WithR(Color c, float r) { return {r, c.g, c.b, c.a}; }
constexpr Color WithG(Color c, float g) { return {c.r, g, c.b, c.a}; }
constexpr Color WithB(Color c, float b) { return {c.r, c.g, b, c.a}; }
constexpr Color WithA(Color c, float a) { return {c.r, c.g, c.b, a}; }
constexpr Color WithRGB(Color c, float r, float g, float b) { return {r, g, b, c.a}; }
constexpr Color MultiplyComponents(Color c, float r, float g, float b, float a = 1) { return c * Color{r, g, b, a}; }
constexpr Color MultiplyRGB(Color c, float factor) { return c * Color{factor, factor, factor, 1}; }
constexpr Color MultiplyRGBA(Color c, float factor) { return c * Color{factor, factor, factor, factor}; }
constexpr Color Clamp(Color c) { return {Clamp(c.r, 0, 1), Clamp(c.g, 0, 1), Clamp(c.b, 0, 1), Clamp(c.a, 0, 1)}; }

// The result can lie on the right or upper edge, where Rect::Contains returns false: {5, 0.5} is
// moved to {2, 0.5} for the area {0, 0, 2, 1}.
constexpr Vector2 Clamp(const Rect& area, Vector2 point) {
  return {Clamp(point.x, area.Min().x, area.Max().x), Clamp(point.y, area.Min().y, area.Max().y)};
}

constexpr Vector2 ProjectOn(Vector2 a, Vector2 direction) {
  // Dividing by the squared length means that `direction` can have any length except 0. For a =
  // {3, 4} and direction = {2, 0}, the factor is 6 / 4 = 1.5 and the result {3, 0}.
  return direction * (Dot(a, direction) / Dot(direction, direction));
}
inline Vector3 NearestPointOnLine(Vector3 direction, Vector3 point, Vector3 linePoint, bool isNormalized = false) {
  // The dot product below is a distance along the line only for a unit vector, so pass
  // isNormalized = true just for those.
  if (!isNormalized) direction = direction.Normalized();
  return linePoint + direction * Dot(point - linePoint, direction);
}

inline Vector3 NearestPointOnAxis(Vector3 axis, Vector3 point, bool isNormalized = false) {
  // The empty braces are the origin, which the axis passes through.
  return NearestPointOnLine(axis, point, {}, isNormalized);
}

// Returns the distance from a point to the line through `linePoint`. Only correct if `direction` is a unit vector along
// one of the axes.
inline float DistanceToLine(Vector2 point, Vector2 linePoint, Vector2 direction) {
  Vector2 offset = linePoint - point;
  // Removes the part of the offset that runs along the line. With direction {1, 0} and offset {3,
  // 4}, {0, 4} remains and the distance is 4. The sign of the direction doesn't matter, as it is
  // squared.
  return Vector2(offset.x - offset.x * direction.x * direction.x, offset.y - offset.y * direction.y * direction.y)
      .Length();
}

struct MinMaxPair {
  float Min = 0;
  float Max = 0;

  // The :: is needed because this method hides the free function of the same name.
  float Clamp(float value) const { return ::Clamp(value, Min, Max); }
  // Like Clamp, but if Min is greater than Max, values above Max become Max.
  float Limit(float value) const {
    // Testing Max first makes the difference to Clamp: with Min = 5 and Max = 3, the value 4
    // becomes 3 here, but 5 in Clamp.
    if (Max < value) return Max;
    return Min > value ? Min : value;
  }
  float Length() const { return Max - Min; }
  template <class Random>
  float RandomValue(Random& random) const {
    return random.Float(Min, Max);
  }
};
