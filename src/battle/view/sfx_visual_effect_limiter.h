#pragma once

#include "figure/effect_limiter.h"

namespace App::Vis {

class Visual;

// Limits the extra effects, such as words and stars, that are shown for some hits in addition to the sparks. To keep
// them special, they are allowed at most once every 5 seconds, and only on units.
class SfxVisualEffectLimiter final : public ICustomEffectLimiter {
public:
  static constexpr const char* Category = "SfxVisual";

  // The context for CanStart.
  struct Params {
    const Vis::Visual* Visual = nullptr;  // The body that was hit.
  };

  bool CanStart(std::string_view effectName, const std::any& context) const override;
  void MarkStartedEffect(std::string_view effectName, const std::any& context) override;

private:
  double lastEffectTime = 0;
};

}  // namespace App::Vis
