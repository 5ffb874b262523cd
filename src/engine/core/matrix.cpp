#include "engine/core/matrix.h"

namespace Engine {

Vector2 Matrix::InverseRotate(Vector2 direction) const {
  float area = Area();
  if (area != 0)
    return {(direction.x * yAxis.y - direction.y * yAxis.x) / area,
            (direction.y * xAxis.x - direction.x * xAxis.y) / area};
  // The scale of at least one axis is 0, so only the component along the other axis can be computed.
  float xLengthSquared = Dot(xAxis, xAxis), yLengthSquared = Dot(yAxis, yAxis);
  return {xLengthSquared > 0 ? Dot(direction, xAxis) / xLengthSquared : 0,
          yLengthSquared > 0 ? Dot(direction, yAxis) / yLengthSquared : 0};
}

Vector3 Matrix::ApplyInverse(Vector3 point) const {
  Vector3 offset = point - origin;
  return {InverseRotate(offset.xy()), zScale != 0 ? offset.z / zScale : 0};
}

}  // namespace Engine
