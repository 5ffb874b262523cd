#pragma once

#include "battle/effects/base_effect.h"
#include "engine/draw/trail.h"

namespace App::Vis {

// A ray that grows from the weapon of whoever wears it to the opposing summoner, or to whom it is meant for. Then it is
// over.
class ScalingBeamEffect final : public EffectComponent {
public:
  RequiredRef<Engine::Object> ScalingPart;  // 1 long, forwards.
  float Speed = 20;                         // In the world, a second.
  FIELDS(ScalingPart, Speed)

  void Run(BaseEffect& effect) override;
  void Update(BaseEffect& effect, float seconds) override;

private:
  float length = 0;
};

// The stroke of a weapon, with a TrailRenderer. Where the body's point has a "TrailEnd" below it, such as the tip of a
// blade, it is as wide as the way there.
class TrailEffect final : public EffectComponent {
public:
  void Created() override;
  void Run(BaseEffect& effect) override;

private:
  Ref<Engine::TrailRenderer> trail;
  float startWidth = 0, endWidth = 0;  // Of the template.
};

}  // namespace App::Vis
