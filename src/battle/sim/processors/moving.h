#pragma once

#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

// Moves what moves. Units stay between the summoners unless they may leave; what strays too far is gone.
class MovingProcessor : public GameProcessor {
public:
  explicit MovingProcessor(ComponentLookup& lookup);

  void RestrictUnitMovement(int entity);  // Puts a unit back into its side's part of the lane.
  float TrimBattleRange(float pos, CombatSide side) const;

  int UnitBoundary = 0;  // Half of the lane.
  Event<int> OnUnitOutOfBounds;

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;
};

}  // namespace App::Battle::Processors
