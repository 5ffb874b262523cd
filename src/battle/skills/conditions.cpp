/*
 * Implements the checks that decide whether a perk acts. A Check picks its entity from the event's
 * context, reads that entity's components through the Lookup and returns the answer. Missing data
 * is turned into null, false or an infinite distance by the helpers at the top, so those
 * conditions are simply not met. Two checks leave a trace: ConditionCounter raises a stored
 * counter, and ConditionRandomChance can draw from the simulation's random generator. How often
 * those two run therefore changes later results.
 */
#include "battle/skills/conditions.h"

#include <cmath>
#include <limits>

#include "battle/sim/battle_logic.h"
#include "battle/sim/death_recorder.h"
#include "battle/sim/processors/target_memory.h"
#include "battle/sim/status_manager.h"

namespace App::Battle::Skills {
namespace {

// Null stands for an entity that isn't a unit, so callers test the pointer before they read from
// it. The stats remain owned by the component.
const UnitStats* GetUnitStats(const SkillContext& context, int entity) {
  return context.Lookup->IsUnit(entity) ? context.Lookup->Stats[entity].get() : nullptr;
}

bool HasPerk(const SkillContext& context, int entity, const std::string& perk) {
  return context.Lookup->Stats.Has(entity) && context.Lookup->Stats[entity]->HasPerk(perk);
}

// Returns infinity if either entity has no position.
float GetDistanceTo(const SkillContext& context, int entity) {
  const auto& position = context.Lookup->Position;
  // Infinity fails both `<` and `<=` against a finite range, so a missing entity counts as out of
  // range.
  if (!position.Has(entity) || !position.Has(context.Source)) return std::numeric_limits<float>::infinity();
  return std::abs(position[entity] - position[context.Source]);
}

}  // namespace

// Counts first and compares afterwards. With Limit 3 and a counter of 0, the checks give false,
// false, true. Without either flag the counter then runs on to 4, 5 and so on, and the condition
// isn't met again until the counter is reset. With Repeat it is met on checks 3, 6 and 9.
bool ConditionCounter::Check(SkillContext& context) const {
  int& counter = GetSkillSpace(context).Counter;
  counter++;
  if (counter != Limit) return false;
  // Takes precedence over Repeat if both flags are set.
  if (StayEnabled) counter--;  // So that the next check reaches the limit again.
  else if (Repeat) counter = 0;
  return true;
}

// Reads the same counter as ConditionCounter without raising it, so checking it doesn't affect the
// count.
bool ConditionIfCounter::Check(SkillContext& context) const {
  int counter = GetSkillSpace(context).Counter;
  switch (Operator) {
    case NumericOperators::Lesser: return counter < Value;
    case NumericOperators::Greater: return counter > Value;
    case NumericOperators::Equal: return counter == Value;
    case NumericOperators::LesserOrEqual: return counter <= Value;
    case NumericOperators::GreaterOrEqual: return counter >= Value;
  }
  // Reached only if Operator holds a value outside the enum.
  return false;
}

bool ConditionIsUnit::Check(SkillContext& context) const {
  int entity = SelectEntity(context);
  return context.Lookup->Stats.Has(entity) && context.Lookup->Health.Has(entity);
}

bool ConditionIsCharacter::Check(SkillContext& context) const {
  return context.Lookup->IsCharacter(SelectEntity(context));
}

bool ConditionIsProjectile::Check(SkillContext& context) const {
  return context.Lookup->IsProjectile(SelectEntity(context));
}

bool ConditionUnitIdMatch::Check(SkillContext& context) const {
  const UnitStats* unit = GetUnitStats(context, SelectEntity(context));
  return unit && unit->Id == Id;
}

bool ConditionUnitTypeMatch::Check(SkillContext& context) const {
  const UnitStats* unit = GetUnitStats(context, SelectEntity(context));
  return unit && unit->UnitType == Type;
}

bool ConditionTraitMatch::Check(SkillContext& context) const {
  const UnitStats* unit = GetUnitStats(context, SelectEntity(context));
  // All bits of the mask are required: mask 6 isn't met by traits 2, since 2 & 6 is 2. A mask of 0
  // is met by every unit.
  return unit && (unit->TraitMask & TraitMask) == TraitMask;
}

bool ConditionHasPerk::Check(SkillContext& context) const { return HasPerk(context, SelectEntity(context), Perk); }

bool ConditionAnyHasPerk::Check(SkillContext& context) const {
  bool hasAny = false;
  ForEachTarget(context, [&](int entity) { hasAny = hasAny || HasPerk(context, entity, Perk); });
  return hasAny;
}

bool ConditionStatusMatch::Check(SkillContext& context) const {
  return context.Lookup->StatusManager->HasStatus(SelectEntity(context), Status);
}

bool ConditionUnstoppable::Check(SkillContext& context) const {
  const auto& unstoppable = context.Lookup->StatusUnstoppable;
  int entity = SelectEntity(context);
  return unstoppable.Has(entity) && unstoppable[entity].Power >= rankRequired;
}

bool ConditionHealthLevel::Check(SkillContext& context) const {
  const ComponentLookup& lookup = *context.Lookup;
  int entity = SelectEntity(context);
  // The casts keep the fraction: 50 of 200 health gives 0.25, which meets a HealthLevel of 0.25.
  return lookup.Health.Has(entity) && lookup.Stats.Has(entity) &&
         float(lookup.Health[entity]) / float(lookup.Stats[entity]->Health) <= HealthLevel;
}

bool ConditionRandomChance::Check(SkillContext& context) const {
  // IsCertain comes first so that no number is drawn, which would shift the random sequence for
  // later draws.
  return IsCertain || Chance >= float(context.Lookup->Logic->Rng.NextDouble());
}

bool ConditionPlayerInRange::Check(SkillContext& context) const {
  CombatSide side = context.Lookup->Team[context.Source];
  int summoner = context.Lookup->GetPlayer(Side == RelativeSides::Same ? side : FlipSide(side));
  return GetDistanceTo(context, summoner) <= Range;
}

// The limit itself is out of range: with Range 100 and ExtraRange 50, a distance of 149 is met and
// 150 isn't. The source must have stats, because they are read without a test.
bool ConditionTargetInRange::Check(SkillContext& context) const {
  const ComponentLookup& lookup = *context.Lookup;
  float range = lookup.Stats[context.Source]->Range + ExtraRange;
  if (!Any) return GetDistanceTo(context, context.Target) < range;
  // With `Any`, it is enough for any opponent to be in range, so check the nearest one.
  float position = lookup.Position[context.Source];
  float nearestPosition =
      lookup.TargetMemory->NearestTargetPosFor(lookup.Team[context.Source], position, /*targetable*/ true);
  return std::abs(nearestPosition - position) < range;
}

// Uses the target stored for the unit, not the event's target. Here, a distance equal to the range
// still counts.
bool ConditionCurrentTargetInRange::Check(SkillContext& context) const {
  const ComponentLookup& lookup = *context.Lookup;
  return lookup.Target.Has(context.Source) &&
         GetDistanceTo(context, lookup.Target[context.Source]) <= lookup.Stats[context.Source]->Range;
}

bool ConditionFriendlyDeadSoulAvailable::Check(SkillContext& context) const {
  return context.Lookup->DeathRecorder->IsSoulAvailable(context.Lookup->Team[context.Source]);
}

bool ConditionUseFilter::Check(SkillContext& context) const {
  return !Filter || Filter->Passes(context.Source, *context.Lookup);
}

}  // namespace App::Battle::Skills
