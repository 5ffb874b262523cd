/*
 * Draws a ribbon with soft edges through the places where an object has recently been. LateFrame
 * keeps a queue of timed points, moving or adding one at the front and dropping expired ones at
 * the back. WorldBounds and Draw read that queue and need at least two points.
 */
#include "engine/draw/trail.h"

#include <algorithm>

#include "engine/core/frame_time.h"

namespace Engine {

void TrailRenderer::Clear() { points.clear(); }

// Without this, an object that is enabled again somewhere else would drag a trail from its former
// position.
void TrailRenderer::Enabled() {
  Renderer::Enabled();
  Clear();
}

void TrailRenderer::LateFrame() {
  Vector2 position = Owner()->Position().xy();
  // If the object is closer than this to the previous point, move the latest point instead of adding another one.
  constexpr float minDistance = 0.02f;
  // Measures from points[1], because the front point moves along with the object. Measured from
  // the front, slow movement would never add a point.
  if (points.size() > 1 && (position - points[1].Position).Length() < minDistance)
    points.front() = {position, Time.Now};
  else points.push_front({position, Time.Now});
  while (!points.empty() && Time.Now - points.back().Time > double(Seconds)) points.pop_back();
}

Rect TrailRenderer::WorldBounds() const {
  if (points.size() < 2) return {};
  Vector2 min = points[0].Position, max = min;
  for (const Point& point : points) {
    min = {std::min(min.x, point.Position.x), std::min(min.y, point.Position.y)};
    max = {std::max(max.x, point.Position.x), std::max(max.y, point.Position.y)};
  }
  float margin = std::max(StartWidth, EndWidth) * WidthFactor;
  return Rect::Between(min - Vector2(margin, margin), max + Vector2(margin, margin));
}

void TrailRenderer::Draw(Painter& painter, const Camera&) {
  if (points.size() < 2) return;
  mesh.Clear();
  // The positions of the vertices across the trail, which has a soft edge on both sides.
  constexpr float offsetsAcross[] = {-0.5f, -0.32f, 0.32f, 0.5f};
  Vector2 white = Texture::White().ToUv({4, 4});
  std::vector<Vertex>& vertices = mesh.Vertices;
  for (size_t i = 0; i < points.size(); ++i) {
    const Point& newer = points[i > 0 ? i - 1 : 0];
    const Point& older = points[std::min(i + 1, points.size() - 1)];
    // Using both neighbours smooths bends. At the ends, the point stands in for the missing
    // neighbour.
    Vector2 direction = (newer.Position - older.Position).Normalized();
    Vector2 normal(-direction.y, direction.x);
    float age = std::min(1.f, float((Time.Now - points[i].Time) / double(Seconds)));
    float width = Lerp(StartWidth, EndWidth, age) * WidthFactor;
    Color color = Colors.At(age);
    for (float offset : offsetsAcross) {
      bool isEdge = offset == offsetsAcross[0] || offset == offsetsAcross[3];
      Color vertexColor{color.r, color.g, color.b, isEdge ? 0 : color.a};
      vertices.push_back({points[i].Position + normal * (offset * width), white, vertexColor});
    }
  }
  for (uint32_t i = 0; i + 1 < points.size(); ++i) {
    for (uint32_t strip = 0; strip < 3; ++strip) {
      // Each point has four vertices, so `b` is the same place across the trail at the next older
      // point. The first triangles are 0, 1, 5 and 0, 5, 4.
      uint32_t a = i * 4 + strip, b = a + 4;
      for (uint32_t index : {a, a + 1, b + 1, a, b + 1, b}) mesh.Triangles.push_back(index);
    }
  }
  mesh.Parts.push_back({0, 0, Texture::White().Page, 0, Material, {}});
  painter.Draw(mesh);
}

}  // namespace Engine
