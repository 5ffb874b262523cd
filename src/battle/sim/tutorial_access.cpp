/*
 * Changes entities and charges directly through the component lookup, bypassing the normal course
 * of the battle.
 */
#include "battle/sim/tutorial_access.h"

namespace App::Battle {

void TutorialAccess::RemoveUnit(int entity) {
  lookup.Health.RemoveComponent(entity);
  lookup.Manager.DeleteEntity(entity);
}

void TutorialAccess::SetEnergy(int summoner, float energy) { lookup.Charging[summoner].CurrentCharge = energy; }

void TutorialAccess::SetCharge(const BattleUiButtonModel& button, float ratio) {
  Components::Charging& charge = lookup.Charging[button.Entity];
  charge.CurrentCharge = float(charge.MaxCharge) * ratio;
}

// Works backwards from a full charge: with a maximum of 10000, a speed of 2 per millisecond and
// 3000 ms left, the charge becomes 4000.
void TutorialAccess::SetChargeByRemainingTime(const BattleUiButtonModel& button, int remainingMs) {
  Components::Charging& charge = lookup.Charging[button.Entity];
  charge.CurrentCharge = float(charge.MaxCharge) - charge.ChargeSpeedMs * float(remainingMs);
}

// The check comes first, so that Stats is read for units alone.
std::shared_ptr<UnitStats> TutorialAccess::GetUnitStatsOfEntity(int entity) const {
  return lookup.IsUnit(entity) ? lookup.Stats[entity] : nullptr;
}

}  // namespace App::Battle
