/*
 * Decides from an entity's current components whether it passes a target filter, without storing
 * anything between calls. Stats are read only after a check on the entity, so one of the wrong
 * kind is rejected, which FilterNot turns into acceptance.
 */
#include "battle/skills/filters.h"

#include "battle/sim/processors/target_memory.h"

namespace App::Battle::Skills {

bool FilterConditionAggresive::Passes(int entity, const ComponentLookup& lookup) const {
  return lookup.Stats.Has(entity) && lookup.Stats[entity]->Attack > 0;
}

bool FilterConditionMobile::Passes(int entity, const ComponentLookup& lookup) const {
  // Requiring health leaves out units that have just died, which the check for attack above still
  // accepts.
  return lookup.Stats.Has(entity) && lookup.Health.Has(entity) && lookup.Stats[entity]->Speed > 0;
}

bool FilterIsRangedUnit::Passes(int entity, const ComponentLookup& lookup) const {
  return lookup.IsUnit(entity) && lookup.Stats[entity]->Ranged;
}

bool FilterConditionWounded::Passes(int entity, const ComponentLookup& lookup) const {
  if (!lookup.Health.Has(entity)) return false;
  int health = lookup.Health[entity];
  // Units and summoners keep their full health in different components. The comparison is strict,
  // so full health doesn't count as wounded.
  return (lookup.Stats.Has(entity) && health < lookup.Stats[entity]->Health) ||
         (lookup.IsCharacter(entity) && health < lookup.Character[entity]->Health);
}

bool FilterUnitHealth::Passes(int entity, const ComponentLookup& lookup) const {
  if (!lookup.Stats.Has(entity)) return false;
  float share = 0;  // Stays 0 for a unit that has just died, because it no longer has a health component.
  if (lookup.Health.Has(entity)) {
    // Without the casts, integer division would turn 30 of 120 health into 0 instead of 0.25.
    share = float(lookup.Health[entity]) / float(lookup.Stats[entity]->Health);
  }
  return share <= healthLevel;
}

bool FilterNoEnemyInRange::Passes(int entity, const ComponentLookup& lookup) const {
  if (!lookup.Stats.Has(entity) || !lookup.Position.Has(entity)) return false;
  // A range of 4 with a coefficient of 1.5 searches up to 6 away.
  float range = lookup.Stats[entity]->Range * rangeCoef;
  auto enemies =
      lookup.TargetMemory->GetAllTargetsFor(lookup.Team[entity], lookup.Position[entity], range, unitOnly.get());
  return !enemies.Empty();  // The opposite of what the name says, but the perks in the game database rely on this.
}

bool FilterUnitIdMatches::Passes(int entity, const ComponentLookup& lookup) const {
  return lookup.IsUnit(entity) && lookup.Stats[entity]->Id == Id;
}

}  // namespace App::Battle::Skills
