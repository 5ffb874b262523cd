#pragma once

#include <functional>

#include "figure/visual.h"

namespace App::Vis {

// A ray from a weapon to whom it hits. It grows until it is there, and then follows both.
class Beam final : public Core::BehaviourGod {
public:
  std::function<void()> OnTimeLeft;  // Once, when it goes out.
  float WarmUpTime = 0.1f;           // In seconds.
  float Duration = 0.5f;

  using BehaviourGod::Init;
  // Without a target it ends at this place.
  void Init(Ref<Engine::Object> source, Ref<Visual> target, float targetPos);
  void LateFrame() override;

  // From the template.
  Ref<Engine::Object> BeamLine;  // As wide as it is scaled, from its left end.
  Ref<Engine::Object> HitEffect;
  Ref<Engine::Object> AttackEffect;
  FIELDS(WarmUpTime, Duration, BeamLine, HitEffect, AttackEffect)

private:
  Ref<Engine::Object> sourceTransform;
  Ref<Visual> target;
  float targetPos = 0;
  double startTime = 0;
  bool firing = false;
};

}  // namespace App::Vis
