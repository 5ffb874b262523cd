#include "figure/beam.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/core/frame_time.h"

namespace App::Vis {

using namespace Engine;

void Beam::Init(Ref<Object> source, Ref<Visual> whom, float where) {
  sourceTransform = source;
  target = whom;
  targetPos = where;
  startTime = Time.Now;
  firing = true;
  Owner()->SetActive(true);
  for (const Ref<Object>& child : Owner()->Children()) child->SetActive(true);
  BeamLine->SetLocalScale({0, BeamLine->LocalScale().y, 1});
  for (const Ref<Object>& effect : {HitEffect, AttackEffect}) {
    if (!effect) continue;
    effect->SetLocalPosition({});
    effect->SetActive(false);
  }
}

void Beam::LateFrame() {
  if (!firing) return;
  if (!sourceTransform) {
    for (const Ref<Object>& child : Owner()->Children()) child->SetActive(false);
    return;
  }
  auto passed = float(Time.Now - startTime);
  if (passed > Duration) {
    firing = false;
    Owner()->SetActive(false);
    if (auto call = std::exchange(OnTimeLeft, nullptr)) call();
    return;
  }
  float grown = WarmUpTime > 0 ? std::min(passed / WarmUpTime, 1.f) : 1;
  Vector3 source = sourceTransform->Position();
  float end = target ? target->Position : targetPos;
  Owner()->SetPosition({source.x, source.y, 0});
  BeamLine->SetLocalScale({grown * std::abs(end - source.x), BeamLine->LocalScale().y, 1});
  if (AttackEffect && grown > 0.01f) AttackEffect->SetActive(true);
  if (HitEffect && grown == 1) {
    HitEffect->SetActive(true);
    HitEffect->SetX(end);
  }
}

}  // namespace App::Vis
