#pragma once

#include <vector>

#include "engine/core/curve.h"
#include "engine/draw/gradient.h"
#include "engine/draw/range.h"
#include "engine/draw/renderer.h"

namespace Engine {

// Many small pictures that fly, fall, turn and fade: sparks, dust, rain, coins. Showing its object again starts it
// anew.
class ParticleSystem final : public Renderer {
public:
  struct Particle {
    Vector2 Position;  // In the object's own space, or in the world with InWorld.
    Vector2 Velocity;
    float Age = 0;
    float Life = 1;
    float Size = 1;
    float Rotation = 0;  // In degrees.
    float Spin = 0;
    ::Color StartColor;
    ::Color Color;  // As seen now.
    int Picture = 0;
  };

  // What comes out, and how often.
  std::vector<Ref<const Sprite>> Sprites;  // One of them each. None are round dots.
  bool IsEmitting = true;                  // The switch; those that fly already are not touched.
  float Rate = 10;                         // A second.
  int Burst = 0;                           // At once when it starts.
  float Duration = 0;                      // It ends by itself after so long; 0 goes on.
  bool ShouldAutoPlay = true;
  int MaxCount = 1000;

  // How they start.
  Range Life = {1, 1};
  Range Speed = {1, 1};
  Range Size = {0.2f, 0.2f};
  Range StartRotation;
  Range Spin;            // Degrees a second.
  float Direction = 90;  // Upwards.
  float Spread = 360;    // Degrees around the direction.
  float Radius = 0;      // They start anywhere in this circle,
  Vector2 Area;          // or in a rectangle of this size.
  Color StartColor;

  // How they go on.
  Vector2 Gravity;
  float Drag = 0;      // Which part of its speed one loses in a second.
  Curve SizeOverLife;  // Factors, from 0 to 1 over the life.
  Vector2 SizeFactor = {1, 1};
  Gradient Colors;                 // Over the life.
  bool InWorld = false;            // Once out they don't follow the object.
  bool IsVelocityAligned = false;  // Turned to where they fly.
  Ref<const Engine::Material> Material;
  float TimeScale = 1;  // How fast time goes for them: 0 stands.

  void Play();
  void Stop();  // Those that fly live on.
  void Clear();
  void Emit(int count);
  bool IsPlaying() const { return isPlaying || !Live.empty(); }
  int Count() const { return int(Live.size()); }
  std::vector<Particle> Live;  // To be read and written.

  void Enabled() override;
  void Disabled() override;
  void LateFrame() override;
  Rect WorldBounds() const override;
  void Draw(Painter& painter, const Camera& camera) override;

  FIELDS(Sprites, IsEmitting, Rate, Burst, Duration, ShouldAutoPlay, MaxCount, Life, Speed, Size, StartRotation, Spin,
         Direction, Spread, Radius, Area, StartColor, Gravity, Drag, SizeOverLife, SizeFactor, Colors, InWorld,
         IsVelocityAligned, Material, Layer, Order)

private:
  void Add(int count);
  bool isPlaying = false;
  float elapsed = 0;
  float due = 0;  // The part of the next one that is ready.
  Mesh mesh;
};

}  // namespace Engine
