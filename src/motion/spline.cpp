/*
 * Turns the control points into a polyline with accumulated lengths, from which positions are
 * found by distance. Point looks up a fraction of the length, FindT searches for an x coordinate
 * by calling Point, and MakeSamples stores the heights that SampleAt interpolates. UpdateSpline
 * rebuilds just the polyline, so call MakeSamples again after it.
 */
#include "motion/spline.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"

namespace Lib::Vis {

// Evaluates a uniform Catmull-Rom spline: the curve passes through the points, and its slope at each point depends on
// the neighbouring points.
Vector3 Spline::PointBetween(size_t section, float u) const {
  // The result runs from b at u = 0 to c at u = 1, while a and d only shape the curve.
  Vector3 a = Points[section], b = Points[section + 1], c = Points[section + 2], d = Points[section + 3];
  return (b * 2 + (c - a) * u + (a * 2 - b * 5 + c * 4 - d) * (u * u) + (b * 3 - a - c * 3 + d) * (u * u * u)) * 0.5f;
}

void Spline::UpdateSpline() {
  constexpr int stepsPerSection = 200;
  polyline.clear();
  if (Points.size() < 4) return;
  polyline.push_back({0, Points[1]});  // The first point only influences the direction at the start.
  for (size_t section = 0; section + 3 < Points.size(); section++) {
    // Starts at 1 because u = 0 would repeat the end of the previous section. Five points give two
    // sections, and thus 401 polyline points.
    for (int i = 1; i <= stepsPerSection; i++) {
      Vector3 position = PointBetween(section, float(i) / stepsPerSection);
      polyline.push_back({polyline.back().Length + (position - polyline.back().Position).Length(), position});
    }
  }
}

Vector3 Spline::Point(float t) const {
  if (polyline.empty()) return {};
  float distance = polyline.back().Length * t;
  // Finds the first point beyond the distance, so next->Length is greater than previous->Length
  // and the division below is never by zero. With lengths 0, 2 and 5 and t = 0.6, the distance is
  // 3, a third of the way from 2 to 5.
  auto next = std::ranges::upper_bound(polyline, distance, {}, &PolylinePoint::Length);
  if (next == polyline.end()) return polyline.back().Position;
  if (next == polyline.begin()) return polyline.front().Position;
  auto previous = std::prev(next);
  float progress = (distance - previous->Length) / (next->Length - previous->Length);
  return previous->Position + (next->Position - previous->Position) * progress;
}

float Spline::FindT(float x) const {
  constexpr float closeEnough = 0.01f;
  float startT = 0, endT = 1, bestT = 0;
  // Search in large steps first, and then in small steps around the best result.
  for (float step : {0.1f, 0.01f}) {
    float leastDistance = INFINITY;
    int count = int(std::lround((endT - startT) / step));
    for (int i = 0; i <= count; i++) {
      float t = i == count ? endT : startT + float(i) * step;
      float distance = std::abs(Point(t).x - x);
      if (distance < closeEnough) return t;
      if (distance > leastDistance) continue;
      leastDistance = distance;
      bestT = t;
    }
    // Half a large step to each side: a best result of 0.3 is refined between 0.25 and 0.35.
    startT = std::max(0.f, bestT - 0.05f);
    endT = std::min(1.f, bestT + 0.05f);
  }
  return bestT;
}

// The step must be positive, or the loop below can't reach EndX.
void Spline::MakeSamples(float step) {
  samples = {};
  if (polyline.empty()) return;
  samples.StartX = polyline.front().Position.x;
  samples.EndX = polyline.back().Position.x;
  samples.Step = step;
  for (int i = 0; samples.StartX + float(i) * step <= samples.EndX; i++) {
    samples.Y.push_back(Point(FindT(samples.StartX + float(i) * step)).y);
  }
}

float Spline::SampleAt(float x) const {
  if (samples.Y.empty()) return 0;
  float index = (std::clamp(x, samples.StartX, samples.EndX) - samples.StartX) / samples.Step;
  int lastSample = int(samples.Y.size()) - 1;
  // Both indices stay within the table, even if x lies beyond the last sample. With samples at 0,
  // 4 and 8, x = 6 gives index 1.5, the average of the last two.
  int previousSample = std::min(int(index), lastSample);
  int nextSample = std::min(previousSample + 1, lastSample);
  float fraction = std::min(1.f, index - float(previousSample));
  return samples.Y[size_t(previousSample)] * (1 - fraction) + samples.Y[size_t(nextSample)] * fraction;
}

}  // namespace Lib::Vis
