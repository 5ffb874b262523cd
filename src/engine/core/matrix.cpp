#include "engine/core/matrix.h"

namespace Engine {

Vector2 Matrix::InverseRotate(Vector2 d) const {
  float area = Area();
  if (area != 0) return {(d.x * yAxis.y - d.y * yAxis.x) / area, (d.y * xAxis.x - d.x * xAxis.y) / area};
  // The scale of at least one axis is 0, so only the components along the other axis can be computed.
  float x = Dot(xAxis, xAxis), y = Dot(yAxis, yAxis);
  return {x > 0 ? Dot(d, xAxis) / x : 0, y > 0 ? Dot(d, yAxis) / y : 0};
}

Vector3 Matrix::ApplyInverse(Vector3 point) const {
  Vector3 from = point - origin;
  return {InverseRotate(from.xy()), zScale != 0 ? from.z / zScale : 0};
}

}  // namespace Engine
