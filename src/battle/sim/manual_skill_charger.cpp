#include "battle/sim/manual_skill_charger.h"

#include <algorithm>

#include "battle/sim/battle_logic.h"

namespace App::Battle {

UnitManualSkillCharger::UnitManualSkillCharger(ComponentLookup& lookup) : lookup(lookup) {
  lookup.Visual.OnAdded.Add<&UnitManualSkillCharger::OnUnitAdded>(this);
  lookup.Health.OnRemoved.Add<&UnitManualSkillCharger::OnUnitRemoved>(this);
}

// Returns the skill button for a unit, or -1 if the side doesn't have the unit's card, for example because the unit was
// summoned by another one.
int UnitManualSkillCharger::GetSkillButton(CombatSide side, const std::string& unitId) const {
  for (auto [card, skill] : lookup.Logic->Players[lookup.GetPlayer(side)].UnitSkillIds) {
    if (lookup.Stats[card]->Id == unitId) return skill;
  }
  return -1;
}

void UnitManualSkillCharger::OnUnitAdded(int entity) {
  if (!lookup.IsUnit(entity) || lookup.IsProjectile(entity) || !lookup.Stats[entity]->ManualEffect) return;
  const std::string& id = lookup.Stats[entity]->Id;
  CombatSide side = lookup.Team[entity];
  int button = GetSkillButton(side, id);
  if (button == -1) return;
  int count = ++unitCounts[size_t(side)][id];
  lookup.Charging[button].ChargeSpeedMs = float(count);
}

void UnitManualSkillCharger::OnUnitRemoved(int entity) {
  if (!lookup.IsUnit(entity)) return;
  CombatSide side = lookup.Team[entity];
  auto& counts = unitCounts[size_t(side)];
  auto entry = counts.find(lookup.Stats[entity]->Id);
  if (entry == counts.end()) return;  // This side has no skill button for the unit.
  auto& [unitId, count] = *entry;
  Components::Charging& charge = lookup.Charging[GetSkillButton(side, unitId)];
  count--;
  charge.ChargeSpeedMs = float(count);
  if (count > 0) return;
  charge.CurrentCharge = 0;
  counts.erase(entry);
}

}  // namespace App::Battle
