/*
 * Spreads each knockback over several frames, then keeps the component as a marker until the
 * immunity period is over. The total distance sets the duration, while the remaining distance
 * tells which phase the unit is in.
 */
#include "battle/sim/processors/knockback.h"

#include <algorithm>
#include <cmath>

#include "battle/sim/arithmetic.h"
#include "battle/sim/battle_params.h"
#include "battle/sim/processors/moving.h"

namespace App::Battle::Processors {

void KnockbackProcessor::Run(const RunContext& context, const EntitySet& selected) {
  const GlobalBattleParams& params = *Lookup.GlobalParams;
  for (int entity : selected) {
    Components::KnockbackInfo& push = Lookup.Knockback[entity];
    int duration =
        Truncate(params.KnockbackBaseDuration + params.KnockbackDurationPerDistance * std::abs(push.Distance));
    if (push.RemainingDistance > 0) {
      // With a distance of 2, a duration of 400 and frames of 50, each run moves the unit by 0.25.
      float part = static_cast<float>(context.FrameTime) / static_cast<float>(duration) * push.Distance;
      if (!(part < push.RemainingDistance)) part = push.RemainingDistance;  // Also when it takes no time at all.
      Lookup.Position[entity] += Lookup.Team[entity] == CombatSide::Enemy ? part : -part;
      push.RemainingDistance -= part;
      Lookup.Movement->RestrictUnitMovement(entity);
    } else if (context.TotalTime >= push.StartTime + duration + params.KnockbackImmunityPeriod) {
      Lookup.Knockback.RemoveComponent(entity);
    }
  }
}

}  // namespace App::Battle::Processors
