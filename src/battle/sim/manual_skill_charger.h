#pragma once

#include <array>
#include <map>
#include <string>

#include "battle/sim/component_lookup.h"

namespace App::Battle {

// The skill button of a card charges while units of the card live, and faster the more there are.
class UnitManualSkillCharger {
public:
  explicit UnitManualSkillCharger(ComponentLookup& lookup);

private:
  void OnUnitAdded(int entity);
  void OnUnitRemoved(int entity);
  int GetSkillButton(CombatSide side, const std::string& unitId) const;  // -1: there is none.

  ComponentLookup& lookup;
  std::array<std::map<std::string, int, std::less<>>, 3> unitCounts;  // By side and unit.
};

}  // namespace App::Battle
