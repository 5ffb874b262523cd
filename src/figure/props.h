#pragma once

#include <string>

#include "engine/core/curve.h"
#include "engine/core/reference.h"
#include "engine/core/tween.h"
#include "engine/draw/particles.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/draw/trail.h"
#include "engine/draw/world_text.h"
#include "figure/visual.h"
#include "ui/event.h"

// Small objects on the battlefield that move by themselves.
namespace App::Vis {

// An item that rises out of a unit and fades away.
class DropItem final : public Core::BehaviourGod {
public:
  Ref<Engine::SpriteRenderer> Icon;
  Ref<Engine::WorldText> Text;
  Engine::Curve Rise, Alpha;  // The item is destroyed at the end of `Rise`.
  FIELDS(Icon, Text, Rise, Alpha)

  void SetSprite(Ref<const Engine::Sprite> sprite);
  void SetText(const std::string& text);
  void Fade(Visual& visual);
  void LateFrame() override;

private:
  Vector3 startPos;
  float elapsed = -1;  // Seconds since the call to Fade. Negative before the call.
};

// A cage on a chain. Swings forever, with random angles and durations.
class CageHangingEffect final : public Engine::Component {
public:
  // In degrees. Positive angles are to one side, negative angles to the other.
  float MinPositiveZ = 3, MaxPositiveZ = 7, MinNegativeZ = -3, MaxNegativeZ = -7;
  float MinDruation = 2, MaxDuration = 5;  // In seconds.
  float MinWait = 0, MaxWait = 0;
  Engine::Ease TweenType = Engine::Ease::InOutCubic;
  FIELDS(MinPositiveZ, MaxPositiveZ, MinNegativeZ, MaxNegativeZ, MinDruation, MaxDuration, MinWait, MaxWait, TweenType)
  void Started() override { Swing(false); }

private:
  void Swing(bool toTheRight);
};

// A mushroom that pops out of the ground after the battle has loaded, and bounces from time to time.
class MushroomBumpEffect final : public Engine::Component {
public:
  float StartDelay = 3;     // In seconds.
  float LoopBumpDelay = 8;  // Seconds between two bounces. 0 means that the mushroom never bounces.
  float GrowUpDuration = 0.7f;
  Engine::Ease TweenType = Engine::Ease::OutBack;
  FIELDS(StartDelay, LoopBumpDelay, GrowUpDuration, TweenType)
  void Started() override;

private:
  void HideAndWait();
  void GrowUp();
  void BumpDown();
  Vector3 originalScale;
};

// Scales a spell's ring to match the spell's range.
class RangeEffectModificator final : public Engine::Component {
public:
  // Multiplies the ring's original size by `multiplier`, and the original width of a trail by half of `multiplier`.
  void SetMultiplier(float multiplier);
  void Created() override;

private:
  struct Original {
    float TrailWidth = 1, Radius = 0;
    Vector2 Size;
  } original;
  Ref<Engine::TrailRenderer> trail;
  Ref<Engine::ParticleSystem> particles;
};

}  // namespace App::Vis
