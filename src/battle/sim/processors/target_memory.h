#pragma once

#include <array>
#include <span>

#include "battle/sim/filter_condition.h"
#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

using Lib::ECS::EntityList;
using Skills::FilterCondition;

struct UnitPosition {
  int Id = -1;
  float Position = 0;
  bool Targetable = false;
};

// Finds targets by their positions, which are stored at the beginning of each simulation step. `side` is the side that
// searches for targets, so the results are its opponents. Functions that return one entity return -1 if there is none.
class TargetMemoryProcessor : public GameProcessor {
public:
  explicit TargetMemoryProcessor(ComponentLookup& lookup);

  // Returns the unit's next target. Its perks can override the choice.
  int GetTarget(int entity, const RunContext& context);
  bool IsInRange(int entity, int target) const;  // False if `target` is -1.
  bool IsTargetAvailableFor(CombatSide side) const;
  int NearestTargetFor(CombatSide side, float pos, bool targetable, const FilterCondition* filter = nullptr) const;
  // Returns a position far outside the lane if there is no target.
  float NearestTargetPosFor(CombatSide side, float pos, bool targetable) const;
  EntityList GetAllTargetsFor(CombatSide side, float pos, float range, const FilterCondition* filter = nullptr) const;
  EntityList GetAllTargets(CombatSide side, float left, float right, const FilterCondition* filter = nullptr) const;
  // Returns targets of both sides.
  EntityList GetAllTargets(float left, float right, const FilterCondition* filter = nullptr) const;
  int GetFarthestTargetInRangeFor(CombatSide side, float pos, float range,
                                  const FilterCondition* filter = nullptr) const;
  // Returns the first unit that would block the projectile's path, or `originalTarget` if there is none.
  int DetectProjectileBlocker(CombatSide side, int source, int originalTarget) const;
  // Returns the foremost targetable unit of `side` itself, not of its opponents. Returns its summoner if there is none.
  int FirstUnit(CombatSide side) const;

  std::span<const UnitPosition> PlayerSortedPositions() const { return players.All(); }  // Sorted from left to right.
  std::span<const UnitPosition> EnemySortedPositions() const { return enemies.All(); }

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  struct SortedUnits {
    std::span<const UnitPosition> All() const { return {units.data(), size_t(count)}; }
    void Add(const UnitPosition& unit) { units[size_t(count++)] = unit; }
    std::array<UnitPosition, Lib::ECS::EntityCapacity> units;
    int count = 0;
  };
  SortedUnits& ListOf(int entity) { return Lookup.Team[entity] == CombatSide::Enemy ? enemies : players; }
  UnitPosition GetUnitPosition(int entity) const;
  std::span<const UnitPosition> Opponents(CombatSide side) const {
    return side == CombatSide::Player ? enemies.All() : players.All();
  }
  bool IsTargettable(int entity) const;
  UnitPosition NearestTarget(CombatSide side, float pos, bool targetableOnly, const FilterCondition* filter) const;
  void AddTargets(EntityList& targets, CombatSide side, float left, float right, const FilterCondition* filter) const;

  SortedUnits players;  // The units of the left side, and neutral entities.
  SortedUnits enemies;
};

}  // namespace App::Battle::Processors
