/*
 * Simulates and draws short-lived images. Play starts a system, and from then on LateFrame moves
 * the particles in Live, removes those whose life is over and emits new ones. Play, Emit and
 * LateFrame create particles through AddParticles, which enforces MaxCount. Draw rebuilds a single
 * mesh from Live. The coordinates in Live depend on InWorld, so AddParticles, WorldBounds and Draw
 * have to agree on that flag, and changing it moves particles that already exist. The end of the
 * code converts ranges from and to JSON.
 */
#include "engine/draw/particles.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/frame_time.h"
#include "engine/core/random.h"

namespace Engine {
namespace {

constexpr float radiansPerDegree = std::numbers::pi_v<float> / 180;

float RandomIn(const Range& range) { return range.Lerp(Random.Float(0, 1)); }

// A round dot, for particles without a sprite.
const Sprite& DotSprite() {
  // Made on first use and then shared by all systems. The edge is softened over one pixel: alpha
  // is 255 up to a distance of 30 from the centre, 127 at 30.5 and 0 from 31 on.
  static const std::unique_ptr<Sprite> dot = [] {
    Pixels pixels(64, 64);
    for (int y = 0; y < 64; ++y) {
      for (int x = 0; x < 64; ++x) {
        uint8_t* pixel = pixels.At(x, y);
        pixel[0] = pixel[1] = pixel[2] = 255;
        float distance = Vector2(float(x) - 31.5f, float(y) - 31.5f).Length();
        pixel[3] = uint8_t(std::clamp(31 - distance, 0.f, 1.f) * 255);
      }
    }
    return Sprite::Make("Dot", pixels);
  }();
  return *dot;
}

}  // namespace

void ParticleSystem::Enabled() {
  Renderer::Enabled();
  Clear();
  if (ShouldAutoPlay) Play();
}

void ParticleSystem::Disabled() {
  Renderer::Disabled();
  isPlaying = false;
  Clear();
}

// Doesn't clear Live, so playing again adds another burst to the particles that still exist.
void ParticleSystem::Play() {
  isPlaying = true;
  elapsed = pendingCount = 0;
  if (IsEmitting) AddParticles(Burst);
}

void ParticleSystem::Stop() { isPlaying = false; }
void ParticleSystem::Clear() { Live.clear(); }
void ParticleSystem::Emit(int count) { AddParticles(count); }

void ParticleSystem::AddParticles(int count) {
  const Matrix& world = Owner()->World();
  // This is negative if Live already holds more than MaxCount, for example after MaxCount was
  // lowered. The loop then adds nothing.
  count = std::min(count, MaxCount - Count());
  for (int i = 0; i < count; ++i) {
    Particle particle;
    if (Area != Vector2()) particle.Position = {Random.Float(-Area.x, Area.x) / 2, Random.Float(-Area.y, Area.y) / 2};
    else particle.Position = Random.InDisc() * Radius;
    // With Direction 90 and Spread 60, the angles lie between 60 and 120 degrees.
    float angle = (Direction + Random.Float(-0.5f, 0.5f) * Spread) * radiansPerDegree;
    particle.Velocity = Vector2(std::cos(angle), std::sin(angle)) * RandomIn(Speed);
    // Age is divided by Life later, so Life must not be 0.
    particle.Life = std::max(0.01f, RandomIn(Life));
    particle.Size = RandomIn(Size);
    particle.Rotation = RandomIn(StartRotation);
    particle.Spin = RandomIn(Spin);
    particle.StartColor = StartColor;
    particle.Color = StartColor * Colors.At(0);
    particle.SpriteIndex = Sprites.empty() ? 0 : Random.Int(int(Sprites.size()));
    // These particles don't follow the object, so apply its transform once, when they are emitted.
    if (InWorld) {
      particle.Position = world.Apply(particle.Position).xy();
      particle.Velocity = world.Rotate(particle.Velocity);
      // Size is a height, so it takes the scale of the y axis. WorldBounds and Draw don't scale
      // these particles again.
      particle.Size *= world.yAxis.Length();
    }
    Live.push_back(particle);
  }
}

void ParticleSystem::LateFrame() {
  float step = Time.Step * TimeScale;
  // The power makes drag independent of the frame rate: with Drag 0.5, two steps of half a second
  // keep about 0.707 of the speed each, and 0.5 together.
  float speedFactor = std::pow(std::max(0.f, 1 - Drag), step);
  for (Particle& particle : Live) {
    particle.Age += step;
    particle.Velocity = (particle.Velocity + Gravity * step) * speedFactor;
    particle.Position += particle.Velocity * step;
    particle.Rotation += particle.Spin * step;
    particle.Color = particle.StartColor * Colors.At(particle.Age / particle.Life);
  }
  // Has to come before AddParticles, so that dead particles make room under MaxCount.
  std::erase_if(Live, [](const Particle& particle) { return particle.Age >= particle.Life; });
  if (!isPlaying) return;
  elapsed += step;
  // The frame that reaches Duration still emits its share below.
  if (Duration > 0 && elapsed >= Duration) isPlaying = false;
  // With Rate 10 and steps of 0.03 seconds, the count grows by 0.3 per frame. The fourth frame
  // reaches 1.2, emits one particle and keeps 0.2. Particles that don't fit under MaxCount aren't
  // made up for later.
  pendingCount = IsEmitting ? pendingCount + Rate * step : 0;
  AddParticles(int(pendingCount));
  pendingCount -= std::floor(pendingCount);  // Keep the fraction for the next frame.
}

Rect ParticleSystem::WorldBounds() const {
  if (Live.empty()) return {};
  const Matrix& world = Owner()->World();
  // With InWorld, the size was already scaled when the particle was emitted.
  float scale = InWorld ? 1 : std::max(world.xAxis.Length(), world.yAxis.Length());
  Vector2 min(1e9f, 1e9f), max(-1e9f, -1e9f);
  for (const Particle& particle : Live) {
    Vector2 position = InWorld ? particle.Position : world.Apply(particle.Position).xy();
    // A generous estimate, because `Size` is the height of the sprite, which can be wider than it is tall.
    float radius = particle.Size * scale * std::max(std::abs(SizeFactor.x), std::abs(SizeFactor.y)) * 2;
    min = {std::min(min.x, position.x - radius), std::min(min.y, position.y - radius)};
    max = {std::max(max.x, position.x + radius), std::max(max.y, position.y + radius)};
  }
  return Rect::Between(min, max);
}

void ParticleSystem::Draw(Painter& painter, const Camera&) {
  mesh.Clear();
  for (const Particle& particle : Live) {
    const Sprite* sprite = nullptr;
    if (Sprites.empty()) sprite = &DotSprite();
    else sprite = Sprites[size_t(particle.SpriteIndex) % Sprites.size()].Get();  // The list may have become shorter.
    if (!sprite || !sprite->Texture) continue;
    float size = particle.Size * (SizeOverLife.Keys.empty() ? 1 : SizeOverLife.At(particle.Age / particle.Life));
    // The width follows from the sprite's proportions: size 0.2 and an area of 64 x 32 give an
    // image 0.4 wide and 0.2 high, if SizeFactor is 1.
    Vector2 halfSize = {size * SizeFactor.x * sprite->Area.width / sprite->Area.height / 2, size * SizeFactor.y / 2};
    mesh.AddSprite({-halfSize.x, -halfSize.y, 2 * halfSize.x, 2 * halfSize.y}, *sprite, particle.Color, Material);
    float degrees = particle.Rotation;
    // Replaces the particle's own rotation. The sprite's right side points forwards, and a
    // particle at rest isn't rotated.
    if (IsVelocityAligned) degrees = std::atan2(particle.Velocity.y, particle.Velocity.x) / radiansPerDegree;
    float angle = degrees * radiansPerDegree;
    float cosine = std::cos(angle), sine = std::sin(angle);
    for (size_t i = mesh.Vertices.size() - 4; i < mesh.Vertices.size(); ++i) {  // Rotate the image that was just added.
      Vector2& position = mesh.Vertices[i].Position;
      position =
          particle.Position + Vector2(position.x * cosine - position.y * sine, position.x * sine + position.y * cosine);
    }
  }
  painter.Draw(mesh, InWorld ? Matrix() : Owner()->World());
}

}  // namespace Engine

namespace {

class RangeType final : public ValueTypeBase<Engine::Range> {
public:
  void Read(void* value, JsonView from, const ReadOptions&) const override {
    if (from.IsList()) As(value) = {from[size_t(0)].Float(), from[1].Float()};
    else As(value) = {from.Float(), from.Float()};
  }
  // Writes a list even if both ends are equal, so a 5 that was read comes back as [5, 5].
  Json Write(const void* value, const WriteOptions&) const override {
    return Json::List({As(value).Min, As(value).Max});
  }
};

}  // namespace

template <>
const ValueType& TypeOf<Engine::Range>() {
  static const RangeType type;
  return type;
}
