#include "motion/spline.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"

namespace Lib::Vis {

// Computes a uniform Catmull-Rom spline: it passes through all points, and the slope at each point depends on its
// neighbours.
Vector3 Spline::PointBetween(size_t section, float u) const {
  Vector3 a = Points[section], b = Points[section + 1], c = Points[section + 2], d = Points[section + 3];
  return (b * 2 + (c - a) * u + (a * 2 - b * 5 + c * 4 - d) * (u * u) + (b * 3 - a - c * 3 + d) * (u * u * u)) * 0.5f;
}

void Spline::UpdateSpline() {
  constexpr int steps = 200;
  polyline.clear();
  if (Points.size() < 4) return;
  polyline.push_back({0, Points[1]});
  for (size_t section = 0; section + 3 < Points.size(); section++) {
    for (int i = 1; i <= steps; i++) {
      Vector3 at = PointBetween(section, float(i) / steps);
      polyline.push_back({polyline.back().Length + (at - polyline.back().At).Length(), at});
    }
  }
}

Vector3 Spline::Point(float t) const {
  if (polyline.empty()) return {};
  float length = polyline.back().Length * t;
  auto after = std::ranges::upper_bound(polyline, length, {}, &Stop::Length);
  if (after == polyline.end()) return polyline.back().At;
  if (after == polyline.begin()) return polyline.front().At;
  const Stop& a = after[-1];
  const Stop& b = *after;
  return a.At + (b.At - a.At) * ((length - a.Length) / (b.Length - a.Length));
}

float Spline::FindT(float x) const {
  constexpr float closeEnough = 0.01f;
  float from = 0, to = 1, best = 0;
  for (float step : {0.1f, 0.01f}) {
    float least = INFINITY;
    int count = int(std::lround((to - from) / step));
    for (int i = 0; i <= count; i++) {
      float t = i == count ? to : from + float(i) * step;
      float distance = std::abs(Point(t).x - x);
      if (distance < closeEnough) return t;
      if (distance > least) continue;
      least = distance;
      best = t;
    }
    from = std::max(0.f, best - 0.05f);
    to = std::min(1.f, best + 0.05f);
  }
  return best;
}

void Spline::MakeSamples(float step) {
  samples = {};
  if (polyline.empty()) return;
  samples.StartX = polyline.front().At.x;
  samples.EndX = polyline.back().At.x;
  samples.Step = step;
  for (int k = 0; samples.StartX + float(k) * step <= samples.EndX; k++) {
    samples.Y.push_back(Point(FindT(samples.StartX + float(k) * step)).y);
  }
}

float Spline::SampleAt(float x) const {
  if (samples.Y.empty()) return 0;
  float place = (std::clamp(x, samples.StartX, samples.EndX) - samples.StartX) / samples.Step;
  int last = int(samples.Y.size()) - 1, before = std::min(int(place), last), after = std::min(before + 1, last);
  float part = std::min(1.f, place - float(before));
  return samples.Y[size_t(before)] * (1 - part) + samples.Y[size_t(after)] * part;
}

}  // namespace Lib::Vis
