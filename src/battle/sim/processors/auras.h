#pragma once

#include <array>
#include <vector>

#include "battle/sim/processors/target_memory.h"

namespace App::Battle::Processors {

// With every pulse, what units carry around them acts: fire, healing, pulses of their perks, and statuses that last as
// long as one stands in them.
class AuraProcessor : public GameProcessor {
public:
  explicit AuraProcessor(ComponentLookup& lookup);

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  // Where the auras begin and end that give statuses to the units of one side.
  class Zones {
  public:
    void Clear();
    void Add(UnitStatuses status, float left, float right);
    void Sort();
    void MoveTo(float position);  // From the left to the right. Right on its left edge one still stands outside.
    bool IsCovered(UnitStatuses status) const { return coverCounts[size_t(status)] > 0; }

  private:
    struct Edge {
      float position;
      int change;  // +1 where a zone begins, -1 where it ends.
      UnitStatuses status;
    };
    std::vector<Edge> edges;
    size_t passed = 0;
    std::array<int, UnitStatusCount> coverCounts{};
  };
  void Act(const RunContext& context, int carrier, const Components::AuraInfo& aura);
  void ApplyStatuses(Zones& zones, std::span<const UnitPosition> units);

  Zones players;
  Zones enemies;
};

}  // namespace App::Battle::Processors
