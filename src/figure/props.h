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

// Small things on the battlefield that live by themselves.
namespace App::Vis {

// A found thing rises out of a unit and fades away.
class DropItem final : public Core::BehaviourGod {
public:
  Ref<Engine::SpriteRenderer> Icon;
  Ref<Engine::WorldText> Text;
  Engine::Curve Rise, Alpha;  // It goes when it has risen.
  FIELDS(Icon, Text, Rise, Alpha)

  void SetSprite(Ref<const Engine::Sprite> sprite);
  void SetText(const std::string& text);
  void Fade(Visual& visual);
  void LateFrame() override;

private:
  Vector3 startPos;
  float time = -1;
};

// A cage on a chain: it swings for ever, never twice the same.
class CageHangingEffect final : public Engine::Component {
public:
  // Degrees, to the one and the other side.
  float MinPositiveZ = 3, MaxPositiveZ = 7, MinNegativeZ = -3, MaxNegativeZ = -7;
  float MinDruation = 2, MaxDuration = 5;  // Seconds.
  float MinWait = 0, MaxWait = 0;
  Engine::Ease TweenType = Engine::Ease::InOutCubic;
  FIELDS(MinPositiveZ, MaxPositiveZ, MinNegativeZ, MaxNegativeZ, MinDruation, MaxDuration, MinWait, MaxWait, TweenType)
  void Started() override { Swing(false); }

private:
  void Swing(bool right);
};

// A mushroom pops out of the ground once the battle is there, and gives a little start now and then.
class MushroomBumpEffect final : public Engine::Component {
public:
  float StartDelay = 3;     // Seconds.
  float LoopBumpDelay = 8;  // 0 for never again.
  float GrowUpDuration = 0.7f;
  Engine::Ease TweenType = Engine::Ease::OutBack;
  FIELDS(StartDelay, LoopBumpDelay, GrowUpDuration, TweenType)
  void Started() override;

private:
  void Wait();
  void GrowUp();
  void BumpDown();
  Vector3 originalScale;
};

// Makes the ring of a spell as wide as the spell reaches.
class RangeEffectModificator final : public Engine::Component {
public:
  void SetMultiplier(float multiplier);  // Of what the template says.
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
