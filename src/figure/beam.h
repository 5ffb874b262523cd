#pragma once

#include <functional>

#include "figure/visual.h"

namespace App::Vis {

// A beam that grows from a weapon to its target, and follows both as they move.
class Beam final : public Core::BehaviourGod {
public:
  std::function<void()> OnTimeLeft;  // Called once, after `Duration`, unless the source has been destroyed.
  float WarmUpTime = 0.1f;           // Seconds until the beam reaches its target.
  float Duration = 0.5f;

  using BehaviourGod::Init;
  // If there is no target, the beam ends at the position `targetPos` on the lane.
  void Init(Ref<Engine::Object> source, Ref<Visual> target, float targetPos);
  void LateFrame() override;

  // Set by the JSON template.
  Ref<Engine::Object> BeamLine;  // Scaled horizontally to the length of the beam. Its pivot is its left end.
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
