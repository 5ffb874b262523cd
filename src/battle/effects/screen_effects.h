#pragma once

#include "battle/effects/base_effect.h"
#include "engine/core/curve.h"
#include "engine/draw/camera.h"

namespace App::Vis {

class BattleEnv;

// What all effects together make of the whole picture: it shakes, swells and goes dark behind the units. Only the
// picture does: whoever asks the camera where it is or moves it knows nothing of this.
class ScreenEffects {
public:
  void Shake(Vector2 by) { shift += by; }  // For this frame, like the others.
  void Swell(float by) { swell += by; }    // 1 is as much as it can bear.
  void Darken(Color color);                // The darkest counts. It comes and goes softly.

  void Show(Ref<BattleEnv> place);  // All that was asked since the last time, just before the picture is drawn...
  void RestoreCamera();             // ... and just after.
  void End();                       // The light comes back at once.

  static Ref<Engine::Camera> FindCamera(const Ref<BattleEnv>& place);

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

  Ref<Engine::Camera> movedCamera;  // While the picture is drawn.
  Ref<BattleEnv> movedEnv;
  View savedView;
  Ref<Engine::SpriteRenderer> shade;
};

// The picture trembles, less and less.
class ShakeEffect final : public EffectComponent {
public:
  enum class DirectionType { Horizontal, Vertical, Circle };
  float Start = 0;
  DirectionType Direction = DirectionType::Circle;
  float ShakeAmount = 0;        // In the world.
  float DecreaseFactor = 0.9f;  // Sixty times a second.
  FIELDS(Start, Direction, ShakeAmount, DecreaseFactor)

  float AmountAt(float seconds) const;  // It ends when hardly anything is left.
  void Run(BaseEffect&) override { step = -1; }
  void Update(BaseEffect& effect, float seconds) override;

private:
  int step = -1;
  Vector2 by;  // Since that step.
};
ENUM_NAMES(ShakeEffect::DirectionType, Horizontal, Vertical, Circle)

// The place behind the units goes dark.
class FadeEffect final : public EffectComponent {
public:
  ::Color Color = {0, 0, 0, 1};
  Engine::Curve Alpha;  // By seconds.
  FIELDS(Color, Alpha)
  void Update(BaseEffect& effect, float seconds) override;
};

// For a quarter of a second the world tilts and grows: only for the greatest moments.
class SwellEffect final : public EffectComponent {
public:
  float Start = 0;
  FIELDS(Start)
  void Update(BaseEffect& effect, float seconds) override;
};

// Words to everybody: they stand at the same place of the screen, equally large, however near one looks.
class ScreenAnchor final : public EffectComponent {
public:
  Vector2 At = {0.5f, 0.5f};  // (0, 0) is the lower left, (1, 1) the upper right.
  float Size = 10;            // The height of the view for which they were made.
  FIELDS(At, Size)
  void Update(BaseEffect& effect, float seconds) override;
};

}  // namespace App::Vis
