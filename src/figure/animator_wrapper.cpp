/*
 * Picks replacement triggers from a configured list and forwards calls to an animator that may be
 * absent. The two parts are independent: SetTrigger sends the name it is given, so a caller that
 * wants a replacement must call GetModifiedTrigger first.
 */
#include "figure/animator_wrapper.h"

#include <algorithm>

#include "figure/defs.h"

namespace App::Vis {

std::string_view AnimationTriggerModifier::GetModifiedTrigger(std::string_view trigger, std::string_view state) const {
  auto found = std::ranges::find_if(Triggers, [&](const TriggerConfiguration& configuration) {
    return configuration.TriggerName == trigger && configuration.SourceState == state;
  });
  // The first match wins. The result points into Triggers or to the caller's own text, so it must
  // not outlive either.
  return found == Triggers.end() ? trigger : found->ModifiedTrigger;
}

void AnimatorWrapper::SetEnabled(bool enabled) {
  if (animator) animator->SetEnabled(enabled);
}

void AnimatorWrapper::SetSpeed(float speed) {
  if (animator) animator->Speed = speed;
}

void AnimatorWrapper::SetTrigger(std::string_view trigger) {
  if (!animator) return;
  // If the body was already walking, its last Move trigger is still pending and would end the next animation
  // immediately.
  animator->ClearTrigger(Defs::Triggers::Move);
  animator->Trigger(trigger);
}

bool AnimatorWrapper::HasTrigger(std::string_view trigger) const {
  return animator && animator->Animation && animator->Animation->HasTrigger(trigger);
}

void AnimatorWrapper::SetFloat(std::string_view name, float value) {
  if (animator) animator->SetFloat(name, value);
}

std::string_view AnimatorWrapper::State() const { return animator ? animator->State().Name : std::string_view(); }

}  // namespace App::Vis
