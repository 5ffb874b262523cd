#pragma once

#include <vector>

#include "base/fields.h"
#include "base/vector.h"
#include "engine/core/component.h"

namespace Lib::Vis {

// A Catmull-Rom spline with at least four points, for example a camera path. The curve starts at the second point and
// ends at the second-to-last. The first and last points only influence its direction at the ends.
class Spline final : public Engine::Component {
public:
  std::vector<Vector3> Points;
  FIELDS(Points)

  Vector3 Point(float t) const;  // `t` is the fraction of the total length, from 0 to 1.
  float FindT(float x) const;    // Returns the approximate `t` of the point whose x coordinate is closest to `x`.

  // Precomputes a table of heights for SampleAt. Only works if x never decreases along the curve.
  void MakeSamples(float step);
  float SampleAt(float x) const;  // Returns the height at `x`, or that of the nearest end if `x` is outside the curve.
  bool HasSamples() const { return !samples.Y.empty(); }

  void UpdateSpline();  // Call this after changing Points.
  void Created() override { UpdateSpline(); }
  void FieldsChanged() override { UpdateSpline(); }

private:
  struct Samples {
    float StartX = 0;
    float EndX = 0;
    float Step = 1;
    std::vector<float> Y;
  };
  struct PolylinePoint {
    float Length;
    Vector3 Position;
  };
  Vector3 PointBetween(size_t section, float u) const;
  std::vector<PolylinePoint> polyline;  // Approximates the curve with short line segments.
  Samples samples;
};

}  // namespace Lib::Vis
