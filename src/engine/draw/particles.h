#pragma once

#include <vector>

#include "engine/core/curve.h"
#include "engine/draw/gradient.h"
#include "engine/draw/range.h"
#include "engine/draw/renderer.h"

namespace Engine {

// Emits many small images that fly, fall, rotate and fade: sparks, dust, rain, coins. With ShouldAutoPlay, it restarts
// whenever its object is shown again.
class ParticleSystem final : public Renderer {
public:
  struct Particle {
    Vector2 Position;  // In local coordinates, or in world coordinates if InWorld is set.
    Vector2 Velocity;
    float Age = 0;
    float Life = 1;
    float Size = 1;
    float Rotation = 0;  // In degrees.
    float Spin = 0;
    ::Color StartColor;
    ::Color Color;  // The current colour.
    int SpriteIndex = 0;
  };

  // What is emitted, and how often.
  std::vector<Ref<const Sprite>> Sprites;  // Chosen at random for each particle. Empty for round dots.
  bool IsEmitting = true;                  // Has no effect on existing particles.
  float Rate = 10;                         // Particles per second.
  int Burst = 0;                           // Number of particles that are emitted at once when the system starts.
  float Duration = 0;                      // Seconds until the system stops. 0 for no limit.
  bool ShouldAutoPlay = true;
  int MaxCount = 1000;

  // The initial state of a particle.
  Range Life = {1, 1};
  Range Speed = {1, 1};
  Range Size = {0.2f, 0.2f};
  Range StartRotation;
  Range Spin;            // In degrees per second.
  float Direction = 90;  // In degrees. 90 is upwards.
  float Spread = 360;    // Particles fly in random directions within this angle, in degrees, centred on Direction.
  float Radius = 0;      // Particles start at random positions in a circle of this radius.
  Vector2 Area;          // If set, particles start in a rectangle of this size instead.
  Color StartColor;

  // How particles change.
  Vector2 Gravity;
  float Drag = 0;      // The fraction of its speed that a particle loses per second.
  Curve SizeOverLife;  // A factor for the size. Time 0 is the start of the particle's life, and 1 is its end.
  Vector2 SizeFactor = {1, 1};
  Gradient Colors;                 // From the start to the end of the particle's life.
  bool InWorld = false;            // If true, particles don't follow the object once they have been emitted.
  bool IsVelocityAligned = false;  // Points each particle in its direction of flight.
  Ref<const Engine::Material> Material;
  float TimeScale = 1;  // How fast time passes for the particles. 0 stops them.

  void Play();
  void Stop();  // Stops emitting particles, but keeps existing ones.
  void Clear();
  void Emit(int count);
  bool IsPlaying() const { return isPlaying || !Live.empty(); }
  int Count() const { return int(Live.size()); }
  std::vector<Particle> Live;  // All existing particles. Game code may change them.

  void Enabled() override;
  void Disabled() override;
  void LateFrame() override;
  Rect WorldBounds() const override;
  void Draw(Painter& painter, const Camera& camera) override;

  FIELDS(Sprites, IsEmitting, Rate, Burst, Duration, ShouldAutoPlay, MaxCount, Life, Speed, Size, StartRotation, Spin,
         Direction, Spread, Radius, Area, StartColor, Gravity, Drag, SizeOverLife, SizeFactor, Colors, InWorld,
         IsVelocityAligned, Material, Layer, Order)

private:
  void AddParticles(int count);
  bool isPlaying = false;
  float elapsed = 0;
  float pendingCount = 0;  // The fraction of a particle that is left over from the last frame.
  Mesh mesh;
};

}  // namespace Engine
