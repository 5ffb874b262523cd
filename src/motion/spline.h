#pragma once

#include <vector>

#include "base/fields.h"
#include "base/vector.h"
#include "engine/core/component.h"

namespace Lib::Vis {

// A smooth curve through at least four points, for example the path of a camera. Begins at the second point and ends at
// the second to last. The first and the last point only influence the directions at the ends.
class Spline final : public Engine::Component {
public:
  std::vector<Vector3> Points;
  FIELDS(Points)

  Vector3 Point(float t) const;  // `t` is the share of the total length, from 0 to 1.
  float FindT(float x) const;    // Returns the approximate `t` of the point that is closest to x.

  // Computes a table of heights for SampleAt. Only for curves on which x never decreases.
  void MakeSamples(float step);
  float SampleAt(float x) const;  // Returns the height at x. Beyond the ends, returns the height of the end.
  bool HasSamples() const { return !samples.Y.empty(); }

  void UpdateSpline();  // Call this after a change of Points.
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
  std::vector<PolylinePoint> polyline;  // Approximates the curve by short straight lines.
  Samples samples;
};

}  // namespace Lib::Vis
