#pragma once

#include "battle/effects/base_effect.h"

namespace App::Vis {

// A ray that grows from the weapon of whoever wears it to the opposing summoner, or to whom it is meant for. Then it is
// over.
class ScalingBeamEffect final : public EffectAspect {
public:
  Must<Engine::Object> ScalingPart;  // 1 long, forwards.
  float Speed = 20;                  // In the world, a second.
  FIELDS(ScalingPart, Speed)

  void Run(BaseEffect& effect) override;
  void Update(BaseEffect& effect, float seconds) override;

private:
  float length = 0;
};

}  // namespace App::Vis
