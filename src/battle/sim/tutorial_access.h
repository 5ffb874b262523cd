#pragma once

#include "battle/sim/battle_ui_model.h"

namespace App::Battle {

// How lessons steer a battle. Charges can go below 0 and beyond the full.
class TutorialAccess {
public:
  explicit TutorialAccess(ComponentLookup& lookup) : lookup(lookup) {}

  void RemoveUnit(int entity);
  void SetEnergy(int summoner, float energy);
  void SetCharge(const BattleUiButtonModel& button, float ratio);
  void SetChargeByRemainingTime(const BattleUiButtonModel& button, int remainMs);
  std::shared_ptr<UnitStats> GetUnitStatsOfEntity(int entity) const;  // None of what is no unit.

private:
  ComponentLookup& lookup;
};

}  // namespace App::Battle
