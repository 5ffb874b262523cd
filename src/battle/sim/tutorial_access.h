#pragma once

#include "battle/sim/battle_ui_model.h"

namespace App::Battle {

// Lets tutorials control a battle. Charges aren't clamped, so they can be negative or exceed the maximum.
class TutorialAccess {
public:
  explicit TutorialAccess(ComponentLookup& lookup) : lookup(lookup) {}

  void RemoveUnit(int entity);
  void SetEnergy(int summoner, float energy);
  void SetCharge(const BattleUiButtonModel& button, float ratio);
  void SetChargeByRemainingTime(const BattleUiButtonModel& button, int remainingMs);
  std::shared_ptr<UnitStats> GetUnitStatsOfEntity(int entity) const;  // Returns null if the entity isn't a unit.

private:
  ComponentLookup& lookup;
};

}  // namespace App::Battle
