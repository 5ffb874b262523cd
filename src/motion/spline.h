#pragma once

#include <vector>

#include "base/fields.h"
#include "base/vector.h"
#include "engine/core/component.h"

namespace Lib::Vis {

// A smooth way through at least four points, for cameras and for the ground's height. It leads from the second to the
// last but one; the outer two only bend its ends.
class Spline final : public Engine::Component {
public:
  std::vector<Vector3> Points;
  FIELDS(Points)

  Vector3 Point(float t) const;  // After this part of its length, 0 to 1.
  float FindT(float x) const;    // Where it comes closest to x.

  // The heights along x, measured once: for ways on which x only grows.
  void MakeSamples(float step);
  float SampleAt(float x) const;  // Beyond the ends as high as there.
  bool HasSamples() const { return !samples.Y.empty(); }

  void UpdateSpline();  // After a change of Points.
  void Created() override { UpdateSpline(); }
  void FieldsChanged() override { UpdateSpline(); }

private:
  struct Samples {
    float StartX = 0;
    float EndX = 0;
    float Step = 1;
    std::vector<float> Y;
  };
  struct Stop {
    float Length;
    Vector3 At;
  };
  Vector3 PointBetween(size_t section, float u) const;
  std::vector<Stop> polyline;  // A fine polyline.
  Samples samples;
};

}  // namespace Lib::Vis
