#pragma once

#include "base/vector.h"

namespace Engine {

// Converts an object's local coordinates to world coordinates. x and y are rotated, scaled and translated; z is only
// scaled and translated.
struct Matrix {
  Vector2 xAxis = {1, 0};
  Vector2 yAxis = {0, 1};
  Vector3 origin;
  float zScale = 1;

  constexpr Vector2 Rotate(Vector2 direction) const { return xAxis * direction.x + yAxis * direction.y; }
  constexpr Vector3 Apply(Vector3 point) const {
    return {Rotate(point.xy()) + origin.xy(), point.z * zScale + origin.z};
  }
  constexpr Matrix operator*(const Matrix& inner) const {
    return {Rotate(inner.xAxis), Rotate(inner.yAxis), Apply(inner.origin), zScale * inner.zScale};
  }
  constexpr float Area() const { return xAxis.x * yAxis.y - xAxis.y * yAxis.x; }  // Negative if the object is mirrored.
  Vector2 InverseRotate(Vector2 direction) const;
  // Converts a point from world to local coordinates. Returns 0 for axes whose scale is 0.
  Vector3 ApplyInverse(Vector3 point) const;
};

}  // namespace Engine
