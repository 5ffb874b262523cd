#pragma once

#include <algorithm>
#include <cmath>

#include "base/color.h"
#include "base/vector.h"

// What vectors, colours and ranges are asked for now and then.

constexpr Color WithA(Color color, float a) { return {color.r, color.g, color.b, a}; }

constexpr Vector3 MultiplyElementWise(Vector3 a, Vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
constexpr Vector3 DivideElementWise(Vector3 a, Vector3 b) { return {a.x / b.x, a.y / b.y, a.z / b.z}; }

// Below the minimum it is the minimum, even when the maximum is less.
constexpr float Clamp(float value, float min, float max) { return value < min ? min : value > max ? max : value; }
constexpr Vector2 Clamp(const Rect& into, Vector2 point) {
  return {Clamp(point.x, into.Min().x, into.Max().x), Clamp(point.y, into.Min().y, into.Max().y)};
}

constexpr Vector2 ProjectOn(Vector2 a, Vector2 direction) {
  return direction * (Dot(a, direction) / Dot(direction, direction));
}
inline Vector3 NearestPointOnLine(Vector3 direction, Vector3 point, Vector3 onLine = {}) {
  direction = direction.Normalized();
  return onLine + direction * Dot(point - onLine, direction);
}

// By which the nearest edge of a mesh is found; `line` has the length 1 and runs along one of the axes.
inline float DistanceToLine(Vector2 from, Vector2 onLine, Vector2 line) {
  Vector2 way = onLine - from;
  return Vector2(way.x - way.x * line.x * line.x, way.y - way.y * line.y * line.y).Length();
}

struct MinMaxPair {
  float Min = 0;
  float Max = 0;

  float Clamp(float value) const { return ::Clamp(value, Min, Max); }
  float Length() const { return Max - Min; }
  template <class Random>
  float RandomValue(Random& random) const {
    return random.Float(Min, Max);
  }
};
