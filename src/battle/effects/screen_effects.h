#pragma once

#include "battle/effects/base_effect.h"
#include "engine/core/curve.h"
#include "engine/draw/camera.h"

namespace App::Vis {

class BattleEnv;

// Combines all effects that change the whole view: shaking, tilting and darkening. The camera is only changed while a
// frame is rendered, so code that reads or moves it isn't affected.
class ScreenEffects {
public:
  // Shake and Swell apply to the current frame only.
  void Shake(Vector2 offset) { shift += offset; }
  void Swell(float amount) { swell += amount; }  // Tilts the camera and zooms in a little. 1 is the maximum.
  // Darkens the background behind the units. If several colours are requested, the most opaque one is used. Changes are
  // gradual.
  void Darken(Color color);

  // Applies everything that was requested since the last call. Call this just before the frame is rendered.
  void Apply(Ref<BattleEnv> env);
  void RestoreCamera();  // Call this just after the frame has been rendered.
  void Reset();          // Removes the darkness immediately.

  static Ref<Engine::Camera> FindCamera(const Ref<BattleEnv>& env);

private:
  struct View {
    Vector3 Position;
    float Size = 0;
    float Rotation = 0;
  };
  void ApplyView(const View& view) const;
  void ShowDarkness(const Engine::Camera& camera);

  Vector2 shift;
  float swell = 0;
  Color targetDarkness = {0, 0, 0, 0}, darkness = {0, 0, 0, 0};

  Ref<Engine::Camera> movedCamera;  // Only set while a frame is rendered.
  Ref<BattleEnv> movedEnv;
  View savedView;
  Ref<Engine::SpriteRenderer> shade;
};

// Shakes the view. The shaking fades over time.
class ShakeEffect final : public EffectComponent {
public:
  enum class DirectionType { Horizontal, Vertical, Circle };
  float Start = 0;
  DirectionType Direction = DirectionType::Circle;
  float ShakeAmount = 0;        // In world units.
  float DecreaseFactor = 0.9f;  // The shaking is multiplied by this 60 times per second.
  FIELDS(Start, Direction, ShakeAmount, DecreaseFactor)

  float AmountAt(float elapsed) const;  // Returns 0 before Start, and when the shaking is too weak to notice.
  void Run(BaseEffect&) override { lastShake = -1; }
  void Update(BaseEffect& effect, float elapsed) override;

private:
  int lastShake = -1;  // The index of the current shake.
  Vector2 shift;       // Random for each shake.
};
ENUM_NAMES(ShakeEffect::DirectionType, Horizontal, Vertical, Circle)

// Darkens the background behind the units.
class FadeEffect final : public EffectComponent {
public:
  ::Color Color = {0, 0, 0, 1};
  Engine::Curve Alpha;  // The keys are in seconds.
  FIELDS(Color, Alpha)
  void Update(BaseEffect& effect, float elapsed) override;
};

// Tilts the camera and zooms in for a quarter of a second. Only for the most important moments.
class SwellEffect final : public EffectComponent {
public:
  float Start = 0;
  FIELDS(Start)
  void Update(BaseEffect& effect, float elapsed) override;
};

// Keeps an object at the same position and size on the screen, regardless of the zoom. Used for text.
class ScreenAnchor final : public EffectComponent {
public:
  Vector2 At = {0.5f, 0.5f};  // (0, 0) is the lower left, (1, 1) the upper right.
  float Size = 10;            // The view height that the object was designed for.
  FIELDS(At, Size)
  void Update(BaseEffect& effect, float elapsed) override;
};

}  // namespace App::Vis
