/*
 * Moves a time-limited battle on by at most one phase per run, and changes both sides' charge
 * speed when the boost starts and ends.
 */
#include "battle/sim/processors/time_phases.h"

#include "battle/sim/battle_params.h"

namespace App::Battle::Processors {

void TimePhaseProcessor::Run(const RunContext& context, const EntitySet&) {
  const BattleTimeLimits& limits = Lookup.GlobalParams->TimeLimits;
  if (!limits.Enabled || phase == TimePhases::Over) return;
  int time = context.TotalTime;
  // With 0, charging would stop and the division below couldn't restore it.
  float boostFactor = limits.BoostCoef > 0 ? limits.BoostCoef : 1;
  // Comes first, so that time can run out in any phase.
  if (time > limits.MatchDuration) {
    ChangePhase(TimePhases::Over);
  } else if (phase == TimePhases::Initial) {
    ChangePhase(TimePhases::Normal);
  } else if (phase == TimePhases::Normal && time > limits.BoostStartMs) {
    ChangePhase(TimePhases::Boosted);
    for (CombatSide side : {CombatSide::Player, CombatSide::Enemy}) {
      Lookup.Charging[Lookup.GetPlayer(side)].ChargeSpeedMs *= boostFactor;
    }
  } else if (phase == TimePhases::Boosted && time > int64_t{limits.BoostStartMs} + limits.BoostDurationMs) {
    ChangePhase(TimePhases::Final);
    for (CombatSide side : {CombatSide::Player, CombatSide::Enemy}) {
      // Dividing, unlike restoring a saved value, keeps other changes made to the speed during the
      // boost.
      Lookup.Charging[Lookup.GetPlayer(side)].ChargeSpeedMs /= boostFactor;
    }
  }
}

void TimePhaseProcessor::ChangePhase(TimePhases next) {
  phase = next;
  OnTimePhaseChanged(next);
}

}  // namespace App::Battle::Processors
