#include "battle/sim/processors/target_memory.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "battle/sim/skill_logic.h"

namespace App::Battle::Processors {

namespace {

constexpr float FarAway = 1000;  // Returned as the position if there is no target.

// Sorts NaN to the left of all numbers, so that there is always a valid order.
bool IsLeftOf(float a, float b) { return !(a >= b) && !std::isnan(b); }

// Defines the order of the units, from left to right. Units at the same position are sorted by ID, so that the order is
// the same on all devices.
bool IsBefore(const UnitPosition& a, const UnitPosition& b) {
  return IsLeftOf(a.Position, b.Position) || (!IsLeftOf(b.Position, a.Position) && a.Id < b.Id);
}

// Uses insertion sort, which is the fastest method here, because the units are already almost sorted.
void Sort(std::span<UnitPosition> units) {
  for (size_t i = 1; i < units.size(); i++) {
    UnitPosition unit = units[i];
    size_t index = i;
    for (; index > 0 && IsBefore(unit, units[index - 1]); index--) units[index] = units[index - 1];
    units[index] = unit;
  }
}

// Returns the index of a unit at exactly this position or, if there is none, of the first unit to the right. If several
// units share the position, it can be any of them.
int FindIndex(std::span<const UnitPosition> units, float position) {
  int low = 0;
  int high = int(units.size()) - 1;
  while (low <= high) {
    int middle = low + (high - low) / 2;
    float middlePosition = units[size_t(middle)].Position;
    if (IsLeftOf(middlePosition, position)) low = middle + 1;
    else if (IsLeftOf(position, middlePosition)) high = middle - 1;
    else return middle;
  }
  return low;
}

}  // namespace

TargetMemoryProcessor::TargetMemoryProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Health}) {
  shouldRunWhenEmpty = true;
}

// Sorts the units of each side by their positions. Starts from the previous order, because units rarely pass each
// other.
void TargetMemoryProcessor::Run(const RunContext&, const EntitySet& selected) {
  EntitySet newEntities = selected;
  for (SortedUnits* list : {&players, &enemies}) {
    int oldCount = std::exchange(list->count, 0);  // Add refills the same list from the beginning.
    for (int i = 0; i < oldCount; i++) {
      int entity = list->units[size_t(i)].Id;
      if (!newEntities.Has(entity) || &ListOf(entity) != list) continue;
      newEntities.Remove(entity);
      list->Add(GetUnitPosition(entity));
    }
  }
  for (int entity : newEntities) ListOf(entity).Add(GetUnitPosition(entity));
  for (SortedUnits* list : {&players, &enemies}) Sort({list->units.data(), size_t(list->count)});
}

UnitPosition TargetMemoryProcessor::GetUnitPosition(int entity) const {
  return {entity, Lookup.Position[entity], IsTargettable(entity)};
}

bool TargetMemoryProcessor::IsTargettable(int entity) const {
  if (Lookup.IsCharacter(entity)) return true;
  return Lookup.Stats.Has(entity) && Lookup.Stats[entity]->Targettable && !Lookup.StatusStealth.Has(entity);
}

int TargetMemoryProcessor::GetTarget(int entity, const RunContext& context) {
  bool targetableOnly = !Lookup.Stats[entity]->IsBuilder();
  int nearest = NearestTargetFor(Lookup.Team[entity], Lookup.Position[entity], targetableOnly);
  return Lookup.SkillLogic->Raise(Skills::SkillEvents::OnSearchingForTarget, entity, nearest, context).Target;
}

bool TargetMemoryProcessor::IsInRange(int entity, int target) const {
  return target != -1 && std::abs(Lookup.Position[target] - Lookup.Position[entity]) <= Lookup.Stats[entity]->Range;
}

bool TargetMemoryProcessor::IsTargetAvailableFor(CombatSide side) const {
  return side != CombatSide::Neutral && !Opponents(side).empty();
}

UnitPosition TargetMemoryProcessor::NearestTarget(CombatSide side, float pos, bool targetableOnly,
                                                  const FilterCondition* filter) const {
  auto isValid = [&](const UnitPosition& unit) {
    return Lookup.Health.Has(unit.Id) && (unit.Targetable || !targetableOnly) &&
           (!filter || filter->Passes(unit.Id, Lookup));
  };
  std::span<const UnitPosition> units = Opponents(side);
  if (side == CombatSide::Player) {
    for (const UnitPosition& unit : units) {
      if (unit.Position > pos && isValid(unit)) return unit;
    }
    return {.Position = FarAway};
  }
  for (auto unit = units.rbegin(); unit != units.rend(); unit++) {
    if (unit->Position < pos && isValid(*unit)) return *unit;
  }
  return {.Position = -FarAway};
}

int TargetMemoryProcessor::NearestTargetFor(CombatSide side, float pos, bool targetable,
                                            const FilterCondition* filter) const {
  return NearestTarget(side, pos, targetable, filter).Id;
}

float TargetMemoryProcessor::NearestTargetPosFor(CombatSide side, float pos, bool targetable) const {
  return NearestTarget(side, pos, targetable, nullptr).Position;
}

EntityList TargetMemoryProcessor::GetAllTargetsFor(CombatSide side, float pos, float range,
                                                   const FilterCondition* filter) const {
  return GetAllTargets(side, pos - range, pos + range, filter);
}

EntityList TargetMemoryProcessor::GetAllTargets(CombatSide side, float left, float right,
                                                const FilterCondition* filter) const {
  EntityList targets;
  AddTargets(targets, side, left, right, filter);
  return targets;
}

EntityList TargetMemoryProcessor::GetAllTargets(float left, float right, const FilterCondition* filter) const {
  EntityList targets;
  AddTargets(targets, CombatSide::Enemy, left, right, filter);
  AddTargets(targets, CombatSide::Player, left, right, filter);
  return targets;
}

void TargetMemoryProcessor::AddTargets(EntityList& targets, CombatSide side, float left, float right,
                                       const FilterCondition* filter) const {
  std::span<const UnitPosition> units = Opponents(side);
  for (auto i = size_t(FindIndex(units, left)); i < units.size() && units[i].Position < right; i++) {
    if (units[i].Targetable && (!filter || filter->Passes(units[i].Id, Lookup))) targets.Add(units[i].Id);
  }
}

int TargetMemoryProcessor::GetFarthestTargetInRangeFor(CombatSide side, float pos, float range,
                                                       const FilterCondition* filter) const {
  std::span<const UnitPosition> units = Opponents(side);
  if (units.empty()) return -1;
  if (units.size() == 1) return units[0].Id;  // Regardless of its distance and the filter.
  auto isValid = [&](const UnitPosition& unit) {
    return unit.Targetable && (!filter || filter->Passes(unit.Id, Lookup));
  };
  // Start with the unit at the end of the range or, if there is none, with the first unit to the right of it. If that
  // doesn't exist either, start with the last unit.
  float endOfRange = side == CombatSide::Player ? pos + range : pos - range;
  int last = int(units.size()) - 1;
  int start = std::min(FindIndex(units, endOfRange), last);
  if (side == CombatSide::Player) {
    if (units[size_t(start)].Position > endOfRange) start--;
    for (int i = start; i >= 0 && units[size_t(i)].Position > pos; i--) {
      if (isValid(units[size_t(i)])) return units[size_t(i)].Id;
    }
    return -1;
  }
  for (int i = start; i <= last && units[size_t(i)].Position < pos; i++) {
    if (isValid(units[size_t(i)])) return units[size_t(i)].Id;
  }
  return -1;
}

int TargetMemoryProcessor::DetectProjectileBlocker(CombatSide side, int source, int originalTarget) const {
  if (originalTarget == -1 || side == CombatSide::Neutral) return originalTarget;
  static const Skills::FilterProjectileBlocker blockersOnly;
  bool isFlyingRight = side == CombatSide::Player;
  float left = Lookup.Position[isFlyingRight ? source : originalTarget];
  float right = Lookup.Position[isFlyingRight ? originalTarget : source];
  EntityList blockers = GetAllTargets(side, left, right, &blockersOnly);
  if (blockers.Empty()) return originalTarget;
  return blockers[isFlyingRight ? 0 : blockers.Size() - 1];
}

int TargetMemoryProcessor::FirstUnit(CombatSide side) const {
  if (side == CombatSide::Player) {
    // The units are sorted from left to right, so the left side's foremost unit is the last one.
    std::span<const UnitPosition> units = PlayerSortedPositions();
    for (auto unit = units.rbegin(); unit != units.rend(); unit++) {
      if (unit->Targetable) return unit->Id;
    }
  } else if (side == CombatSide::Enemy) {
    for (const UnitPosition& unit : EnemySortedPositions()) {
      if (unit.Targetable) return unit.Id;
    }
  }
  return -1;
}

}  // namespace App::Battle::Processors
