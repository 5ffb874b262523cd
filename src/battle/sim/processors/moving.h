#pragma once

#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

// Moves entities. Units stay between the summoners unless they are allowed to leave the battlefield. Entities that are
// too far away are deleted.
class MovingProcessor : public GameProcessor {
public:
  explicit MovingProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Moving}) {}

  void RestrictUnitMovement(int entity);  // Moves a unit back into the part of the lane that its side may enter.
  float TrimBattleRange(float pos, CombatSide side) const;

  int UnitBoundary = 0;  // Half the length of the lane.
  Event<int> OnUnitOutOfBounds;

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;
};

// Pushes units back towards their own summoner. After that, they are immune to knockbacks for a while.
class KnockbackProcessor : public GameProcessor {
public:
  explicit KnockbackProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Knockback}) {}

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;
};

// Updates the positions and directions of the visuals. Mirrors the positions if this device's user is on the right.
class VisualPositionProcessor : public GameProcessor {
public:
  explicit VisualPositionProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Visual}) {}

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  void UpdateDirection(int entity);
};

}  // namespace App::Battle::Processors
