#pragma once

#include <array>
#include <map>
#include <string>

#include "battle/sim/component_lookup.h"

namespace App::Battle {

// Charges a card's skill button while any of the card's units are alive. The more there are, the faster it charges.
class UnitManualSkillCharger {
public:
  explicit UnitManualSkillCharger(ComponentLookup& lookup);

private:
  void OnUnitAdded(int entity);
  void OnUnitRemoved(int entity);
  int GetSkillButton(CombatSide side, const std::string& unitId) const;  // Returns -1 if there is none.

  ComponentLookup& lookup;
  std::array<std::map<std::string, int, std::less<>>, 3> unitCounts;  // By side and unit ID.
};

}  // namespace App::Battle
