#include "engine/draw/particles.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/frame_time.h"
#include "engine/core/random.h"

namespace Engine {
namespace {

constexpr float radiansPerDegree = std::numbers::pi_v<float> / 180;

float Any(const Range& range) { return range.Lerp(Random.Float(0, 1)); }

// A round dot, for particles without a sprite.
const Sprite& Dot() {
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

void ParticleSystem::Play() {
  isPlaying = true;
  elapsed = due = 0;
  if (IsEmitting) Add(Burst);
}

void ParticleSystem::Stop() { isPlaying = false; }
void ParticleSystem::Clear() { Live.clear(); }
void ParticleSystem::Emit(int count) { Add(count); }

void ParticleSystem::Add(int count) {
  const Matrix& world = Owner()->World();
  count = std::min(count, MaxCount - Count());
  for (int i = 0; i < count; ++i) {
    Particle one;
    if (Area != Vector2()) one.Position = {Random.Float(-Area.x, Area.x) / 2, Random.Float(-Area.y, Area.y) / 2};
    else one.Position = Random.InDisc() * Radius;
    float angle = (Direction + Random.Float(-0.5f, 0.5f) * Spread) * radiansPerDegree;
    one.Velocity = Vector2(std::cos(angle), std::sin(angle)) * Any(Speed);
    one.Life = std::max(0.01f, Any(Life));
    one.Size = Any(Size);
    one.Rotation = Any(StartRotation);
    one.Spin = Any(Spin);
    one.StartColor = StartColor;
    one.Color = StartColor * Colors.At(0);
    one.Picture = Sprites.empty() ? 0 : Random.Int(int(Sprites.size()));
    if (InWorld) {
      one.Position = world.Apply(one.Position).xy();
      one.Velocity = world.Rotate(one.Velocity);
      one.Size *= world.yAxis.Length();
    }
    Live.push_back(one);
  }
}

void ParticleSystem::LateFrame() {
  float step = Time.Step * TimeScale;
  float keep = std::pow(std::max(0.f, 1 - Drag), step);
  for (Particle& one : Live) {
    one.Age += step;
    one.Velocity = (one.Velocity + Gravity * step) * keep;
    one.Position += one.Velocity * step;
    one.Rotation += one.Spin * step;
    one.Color = one.StartColor * Colors.At(one.Age / one.Life);
  }
  std::erase_if(Live, [](const Particle& one) { return one.Age >= one.Life; });
  if (!isPlaying) return;
  elapsed += step;
  if (Duration > 0 && elapsed >= Duration) isPlaying = false;
  due = IsEmitting ? due + Rate * step : 0;
  Add(int(due));
  due -= std::floor(due);
}

Rect ParticleSystem::WorldBounds() const {
  if (Live.empty()) return {};
  const Matrix& world = Owner()->World();
  float scale = InWorld ? 1 : std::max(world.xAxis.Length(), world.yAxis.Length());
  Vector2 min(1e9f, 1e9f), max(-1e9f, -1e9f);
  for (const Particle& one : Live) {
    Vector2 at = InWorld ? one.Position : world.Apply(one.Position).xy();
    float reach = one.Size * scale * std::max(std::abs(SizeFactor.x), std::abs(SizeFactor.y)) * 2;
    min = {std::min(min.x, at.x - reach), std::min(min.y, at.y - reach)};
    max = {std::max(max.x, at.x + reach), std::max(max.y, at.y + reach)};
  }
  return Rect::Between(min, max);
}

void ParticleSystem::Draw(Painter& painter, const Camera&) {
  mesh.Clear();
  for (const Particle& one : Live) {
    const Sprite* sprite = Sprites.empty() ? &Dot() : Sprites[size_t(one.Picture) % Sprites.size()].Get();
    if (!sprite || !sprite->Texture) continue;
    float size = one.Size * (SizeOverLife.Keys.empty() ? 1 : SizeOverLife.At(one.Age / one.Life));
    Vector2 half = {size * SizeFactor.x * sprite->Area.width / sprite->Area.height / 2, size * SizeFactor.y / 2};
    mesh.AddSprite({-half.x, -half.y, 2 * half.x, 2 * half.y}, *sprite, one.Color, Material);
    float turn = (IsVelocityAligned ? std::atan2(one.Velocity.y, one.Velocity.x) / radiansPerDegree : one.Rotation) *
                 radiansPerDegree;
    float c = std::cos(turn), s = std::sin(turn);
    for (size_t v = mesh.Vertices.size() - 4; v < mesh.Vertices.size(); ++v) {
      Vector2& at = mesh.Vertices[v].Position;
      at = one.Position + Vector2(at.x * c - at.y * s, at.x * s + at.y * c);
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
