#include "battle/effects/scaling_beam.h"

#include <algorithm>
#include <cmath>

#include "battle/effects/effect_manager.h"
#include "battle/view/battle_session.h"
#include "battle/view/battle_visual.h"
#include "figure/visual.h"

namespace App::Vis {

namespace {

// Returns the position where the beam ends, which is far away if there is neither a target nor an opposing summoner.
float GetTargetX(const BaseEffect& effect, const Visual& shooter) {
  constexpr float farDistance = 50;
  if (effect.Other()) return effect.Other()->Position;
  Ref<IBattleSession> session = effect.Manager().Get<IBattleSession>();
  if (session && session->BattleVisual()) {
    for (const Ref<Visual>& body : session->BattleVisual()->Manager.VisualEntities()) {
      if (body->Type == VisType::Character && body->Side != shooter.Side) return body->Position;
    }
  }
  return shooter.Position + farDistance * Battle::Forward(shooter.Side);
}

}  // namespace

void ScalingBeamEffect::Run(BaseEffect& effect) {
  Ref<Visual> shooter = effect.AttachedBody();
  length = shooter ? std::abs(GetTargetX(effect, *shooter) - Owner()->Position().x) : 0;
  Update(effect, 0);
}

void ScalingBeamEffect::Update(BaseEffect& effect, float elapsed) {
  float currentLength = std::min(Speed * elapsed, length);
  ScalingPart->SetLocalScale({currentLength, ScalingPart->LocalScale().y, 1});
  if (currentLength == length) effect.Finish();
}

void TrailEffect::Created() {
  trail = Owner()->FindInChildren<Engine::TrailRenderer>(Engine::Include::Inactive);
  if (!trail) return;
  startWidth = trail->StartWidth;
  endWidth = trail->EndWidth;
}

// Sets the width of the trail. If the parent has a child named "TrailEnd", for example at the tip of a blade, the trail
// is as wide as the distance between the two.
void TrailEffect::Run(BaseEffect&) {
  Ref<Engine::Object> parent = Owner()->Parent(), end = parent ? parent->Find("TrailEnd") : nullptr;
  if (!trail) return;
  float width = end ? (end->Position() - end->Parent()->Position()).xy().Length() : 0;
  trail->StartWidth = end ? width : startWidth;
  trail->EndWidth = end ? width : endWidth;
}

}  // namespace App::Vis
