/*
 * Allows an effect based on the time of the last MarkStartedEffect call, the body that was hit and
 * the user's features.
 */
#include "battle/view/sfx_visual_effect_limiter.h"

#include "common/experimentation.h"
#include "data/user.h"
#include "engine/core/frame_time.h"
#include "figure/visual.h"
#include "ui/game.h"

namespace App::Vis {

bool SfxVisualEffectLimiter::CanStart(std::string_view, const std::any& context) const {
  constexpr double minInterval = 5;
  if (Engine::Time.Now - lastEffectTime <= minInterval) return false;
  // The pointer form of any_cast returns null instead of throwing if the context is empty or has
  // another type.
  const auto* params = std::any_cast<Params>(&context);
  if (!params || !params->Visual || params->Visual->Type != VisType::Unit) return false;
  return Game().User && Player().HasFeature(Experimentation::VisualHitEffects);
}

void SfxVisualEffectLimiter::MarkStartedEffect(std::string_view, const std::any&) { lastEffectTime = Engine::Time.Now; }

}  // namespace App::Vis
