#pragma once

#include "battle/effects/base_effect.h"
#include "engine/draw/trail.h"

namespace App::Vis {

// A beam that grows from the body's weapon to the target or, if there is no target, to the opposing summoner. The
// effect ends as soon as the beam arrives.
class ScalingBeamEffect final : public EffectComponent {
public:
  RequiredRef<Engine::Object> ScalingPart;  // Must be 1 unit long and point forwards.
  float Speed = 20;                         // In units per second.
  FIELDS(ScalingPart, Speed)

  void Run(BaseEffect& effect) override;
  void Update(BaseEffect& effect, float elapsed) override;

private:
  float length = 0;
};

// A weapon's trail, drawn by a TrailRenderer. If the point it is attached to has a child named "TrailEnd", for example
// at the tip of a blade, the trail is as wide as the distance between the two. Currently unused.
class TrailEffect final : public EffectComponent {
public:
  void Created() override;
  void Run(BaseEffect& effect) override;

private:
  Ref<Engine::TrailRenderer> trail;
  float startWidth = 0, endWidth = 0;  // The widths from the template file.
};

}  // namespace App::Vis
