#pragma once

#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

// Moves what moves. Units stay between the summoners unless they may leave; what strays too far is gone.
class MovingProcessor : public GameProcessor {
public:
  explicit MovingProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Moving}) {}

  void RestrictUnitMovement(int entity);  // Puts a unit back into its side's part of the lane.
  float TrimBattleRange(float pos, CombatSide side) const;

  int UnitBoundary = 0;  // Half of the lane.
  Event<int> OnUnitOutOfBounds;

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;
};

// Pushes units back toward their own summoner; for a while after that they can't be pushed again.
class KnockbackProcessor : public GameProcessor {
public:
  explicit KnockbackProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Knockback}) {}

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;
};

// Keeps the pictures where their entities are; mirrored for the user on the right.
class VisualPositionProcessor : public GameProcessor {
public:
  explicit VisualPositionProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Visual}) {}

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;
};

}  // namespace App::Battle::Processors
