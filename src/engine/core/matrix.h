#pragma once

#include "base/vector.h"

namespace Engine {

// Where the points of an object lie in the world. The flat part is turned, scaled and moved; the depth only scaled
// and moved.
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
  constexpr float Area() const { return xAxis.x * yAxis.y - xAxis.y * yAxis.x; }  // Below 0 for mirrored ones.
  Vector2 InverseRotate(Vector2 direction) const;
  Vector3 ApplyInverse(Vector3 point) const;  // The local point of a world point; 0 along an axis whose scale is 0.
};

}  // namespace Engine
