#pragma once

#include "battle/effects/base_effect.h"

namespace App::Vis {

// The first time that a unit fights whose prototype says "intro", it shows itself: the camera comes close, and the battle
// waits or goes slowly. It comes another time when there is something more important.
class UnitIntroCSEffect final : public EffectComponent {
public:
  // Seconds after its arrival, or below 0 for never...
  float AnimatedIntroTimeOffset = 1.2f;  // ... when the camera comes: it has made its first steps.
  float SlowDownTimeOffset = 1.2f;       // ... from when the battle waits.
  float SlowUpTimeOffset = 0;            // ... until when. 0 is the end of the close-up.
  // They go by in the unit's own time, as fast as it moves.
  bool AnimatedIntroRelative = false, SlowDownTimeOffsetRelative = false, SlowUpTimeOffsetRelative = false;
  float SlowDownCoef = 0;  // So fast the battle goes meanwhile.
  bool PlayerOnly = true;  // Opponents' units don't.
  FIELDS(AnimatedIntroTimeOffset, SlowDownTimeOffset, SlowUpTimeOffset, AnimatedIntroRelative,
         SlowDownTimeOffsetRelative, SlowUpTimeOffsetRelative, SlowDownCoef, PlayerOnly)

  void Run(BaseEffect& effect) override;
  void Update(BaseEffect& effect, float seconds) override;
  void Finish(BaseEffect& effect) override;

private:
  bool IsNew(const BaseEffect& effect) const;

  float time = 0, unitTime = 0;  // Since its arrival.
  bool isShown = false, isSlow = false;
};

}  // namespace App::Vis
