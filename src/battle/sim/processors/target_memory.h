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

// Where everybody stood when the step began, and the answers to all questions about who is near whom. A side in a
// question is the side of the one who asks: the answer comes from the opposite side. -1 is nobody.
class TargetMemoryProcessor : public GameProcessor {
public:
  explicit TargetMemoryProcessor(ComponentLookup& lookup);

  int GetTarget(int entity, const RunContext& context);  // Whom a unit goes for, after its perks had their say.
  bool IsTargetAvailableFor(CombatSide side) const;
  int NearestTargetFor(CombatSide side, float pos, bool targetable, const FilterCondition* filter = nullptr) const;
  float NearestTargetPosFor(CombatSide side, float pos, bool targetable) const;  // Far beyond the lane: there is none.
  EntityList GetAllTargetsFor(CombatSide side, float pos, float range, const FilterCondition* filter = nullptr) const;
  EntityList GetAllTargets(CombatSide side, float left, float right, const FilterCondition* filter = nullptr) const;
  EntityList GetAllTargets(float left, float right, const FilterCondition* filter = nullptr) const;  // Of both sides.
  int GetFarthestTargetInRangeFor(CombatSide side, float pos, float range,
                                  const FilterCondition* filter = nullptr) const;
  int DetectProjectileBlocker(CombatSide side, int source, int originalTarget) const;
  int FirstUnit(CombatSide side) const;  // The foremost unit of this side itself.

  std::span<const UnitPosition> PlayerSortedPositions() const { return players.All(); }  // From the left to the right.
  std::span<const UnitPosition> EnemySortedPositions() const { return enemies.All(); }

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  struct Side {
    std::span<const UnitPosition> All() const { return {units.data(), size_t(count)}; }
    void Add(const UnitPosition& unit) { units[size_t(count++)] = unit; }
    std::array<UnitPosition, Lib::ECS::EntityCapacity> units;
    int count = 0;
  };
  Side& SideOf(int entity) { return Lookup.Team[entity] == CombatSide::Enemy ? enemies : players; }
  UnitPosition GetUnitPosition(int entity) const;
  std::span<const UnitPosition> Opponents(CombatSide side) const {
    return side == CombatSide::Player ? enemies.All() : players.All();
  }
  bool IsTargettable(int entity) const;
  UnitPosition NearestTarget(CombatSide side, float pos, bool targetable, const FilterCondition* filter) const;
  void AddTargets(EntityList& found, CombatSide side, float left, float right, const FilterCondition* filter) const;

  Side players;  // And who is neutral.
  Side enemies;
};

}  // namespace App::Battle::Processors
