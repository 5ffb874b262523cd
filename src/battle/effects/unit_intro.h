#pragma once

#include "battle/effects/base_effect.h"

namespace App::Vis {

// Introduces a unit the first time it fights, if its prototype has an "intro" entry: the camera moves in for a
// close-up, and the battle pauses or slows down. If something more important is going on, the introduction is postponed
// until the unit's next arrival.
class UnitIntroCSEffect final : public EffectComponent {
public:
  // Times in seconds after the unit was summoned. Negative means never.
  float AnimatedIntroTimeOffset = 1.2f;  // When the camera moves. By then, the unit has taken its first steps.
  float SlowDownTimeOffset = 1.2f;       // When the battle pauses or slows down.
  float SlowUpTimeOffset = 0;  // When the battle returns to its normal speed. 0 means at the end of the close-up.
  // If true, the corresponding offset is measured in the unit's animation time, which stops or slows down with its
  // animations.
  bool AnimatedIntroRelative = false, SlowDownTimeOffsetRelative = false, SlowUpTimeOffsetRelative = false;
  float SlowDownCoef = 0;  // The speed of the battle during the introduction. 0 pauses it.
  bool PlayerOnly = true;  // Skips the opponent's units.
  FIELDS(AnimatedIntroTimeOffset, SlowDownTimeOffset, SlowUpTimeOffset, AnimatedIntroRelative,
         SlowDownTimeOffsetRelative, SlowUpTimeOffsetRelative, SlowDownCoef, PlayerOnly)

  void Run(BaseEffect& effect) override;
  void Update(BaseEffect& effect, float elapsed) override;
  void Finish(BaseEffect& effect) override;

private:
  bool ShouldIntroduce(const BaseEffect& effect) const;

  float elapsedTime = 0;      // Seconds since the unit was summoned, excluding pauses.
  float elapsedUnitTime = 0;  // The same in the unit's animation time.
  bool hasCloseUpStarted = false, isSlowedDown = false;
};

}  // namespace App::Vis
