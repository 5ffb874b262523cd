/*
 * Keeps one limiter per category and forwards questions and start notices to it. Both look it up
 * through GetLimiter, so a category without one permits every effect and records nothing.
 */
#include "figure/effect_limiter.h"

namespace App::Vis {

void EffectLimiter::RegisterCustomLimiter(const std::string& category, std::unique_ptr<ICustomEffectLimiter> limiter) {
  // If the category is taken, the new limiter is destroyed on return, and pointers to the existing
  // one stay valid.
  customLimiters.try_emplace(category, std::move(limiter));
}

void EffectLimiter::UnRegisterCustomLimiter(std::string_view category) {
  auto found = customLimiters.find(category);
  // Erasing destroys the limiter, so a pointer obtained from GetLimiter must not be used after
  // this.
  if (found != customLimiters.end()) customLimiters.erase(found);
}

ICustomEffectLimiter* EffectLimiter::GetLimiter(std::string_view category) const {
  auto found = customLimiters.find(category);
  return found == customLimiters.end() ? nullptr : found->second.get();
}

bool EffectLimiter::CanStartEffect(std::string_view category, std::string_view effectName,
                                   const std::any& context) const {
  const ICustomEffectLimiter* limiter = GetLimiter(category);
  return !limiter || limiter->CanStart(effectName, context);
}

void EffectLimiter::MarkStartedEffect(std::string_view category, std::string_view effectName, const std::any& context) {
  if (ICustomEffectLimiter* limiter = GetLimiter(category)) limiter->MarkStartedEffect(effectName, context);
}

}  // namespace App::Vis
