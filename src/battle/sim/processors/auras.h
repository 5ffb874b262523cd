#pragma once

#include <array>
#include <vector>

#include "battle/sim/processors/target_memory.h"

namespace App::Battle::Processors {

// Applies the auras of units at regular intervals. An aura does damage, heals, triggers perks of the unit that carries
// it, or causes a status that lasts as long as a unit is inside the aura.
class AuraProcessor : public GameProcessor {
public:
  explicit AuraProcessor(ComponentLookup& lookup);

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  // The areas in which auras apply statuses to the units of one side.
  class Zones {
  public:
    void Clear();
    void Add(UnitStatuses status, float left, float right);
    void Sort();
    // Must be called with ascending positions. A unit exactly on the left edge of an area is still outside.
    void MoveTo(float position);
    bool IsCovered(UnitStatuses status) const { return coverCounts[size_t(status)] > 0; }

  private:
    struct Edge {
      float position;
      int change;  // +1 where an area begins, -1 where it ends.
      UnitStatuses status;
    };
    std::vector<Edge> edges;
    size_t passedEdges = 0;
    std::array<int, UnitStatusCount> coverCounts{};
  };
  void ApplyAura(const RunContext& context, int carrier, const Components::AuraInfo& aura);
  void ApplyStatuses(Zones& zones, std::span<const UnitPosition> units);

  Zones playerZones;
  Zones enemyZones;
};

}  // namespace App::Battle::Processors
