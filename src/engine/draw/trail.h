#pragma once

#include <deque>

#include "engine/draw/gradient.h"
#include "engine/draw/renderer.h"

namespace Engine {

// The trail behind a moving object such as a projectile.
class TrailRenderer final : public Renderer {
public:
  float Seconds = 0.3f;  // How long each point of the trail stays visible.
  float StartWidth = 0.3f;
  float EndWidth = 0;
  float WidthFactor = 1;
  Gradient Colors;  // From the object to the end of the trail.
  Ref<const Engine::Material> Material;

  void Clear();

  void Enabled() override;
  void LateFrame() override;
  Rect WorldBounds() const override;
  void Draw(Painter& painter, const Camera& camera) override;

  FIELDS(Seconds, StartWidth, EndWidth, WidthFactor, Colors, Material, Layer, Order)

private:
  struct Point {
    Vector2 Position;
    double Time;
  };
  std::deque<Point> points;  // Newest first.
  Mesh mesh;
};

}  // namespace Engine
