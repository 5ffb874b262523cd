/*
 * Stretches a line from a source to an end point for a limited time: Init shows it at zero length,
 * and LateFrame works out its position and length afresh from both ends until the time is up.
 */
#include "figure/beam.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/core/frame_time.h"

namespace App::Vis {

using namespace Engine;

void Beam::Init(Ref<Object> source, Ref<Visual> newTarget, float newTargetPos) {
  sourceTransform = source;
  target = newTarget;
  targetPos = newTargetPos;
  startTime = Time.Now;
  firing = true;
  Owner()->SetActive(true);
  for (const Ref<Object>& child : Owner()->Children()) child->SetActive(true);
  BeamLine->SetLocalScale({0, BeamLine->LocalScale().y, 1});
  // This has to follow the loop above, which also activates the effects if they are children of
  // the owner.
  for (const Ref<Object>& effect : {HitEffect, AttackEffect}) {
    if (!effect) continue;
    effect->SetLocalPosition({});
    effect->SetActive(false);
  }
}

void Beam::LateFrame() {
  if (!firing) return;
  if (!sourceTransform) {  // The attacker has been destroyed.
    for (const Ref<Object>& child : Owner()->Children()) child->SetActive(false);
    return;
  }
  auto elapsed = float(Time.Now - startTime);
  if (elapsed > Duration) {
    firing = false;
    Owner()->SetActive(false);
    // The callback is cleared before it runs, so it can set a new one without losing it.
    if (auto callback = std::exchange(OnTimeLeft, nullptr)) callback();
    return;
  }
  float growth = WarmUpTime > 0 ? std::min(elapsed / WarmUpTime, 1.f) : 1;
  Vector3 source = sourceTransform->Position();
  float endX = target ? target->Position : targetPos;
  Owner()->SetPosition({source.x, source.y, 0});
  // With the source at 2, the end at 7 and a growth of 0.5, the scale is 2.5.
  BeamLine->SetLocalScale({growth * std::abs(endX - source.x), BeamLine->LocalScale().y, 1});
  if (AttackEffect && growth > 0.01f) AttackEffect->SetActive(true);
  if (HitEffect && growth == 1) {
    HitEffect->SetActive(true);
    HitEffect->SetX(endX);
  }
}

}  // namespace App::Vis
