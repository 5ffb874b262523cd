#pragma once

#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

// Handles the hits of projectiles. A projectile hits either its target on arrival, or all opponents in its path. Some
// projectiles then return to their source.
class ProjectileProcessor : public GameProcessor {
public:
  explicit ProjectileProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Projectile}) {}

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  void ReturnToSource(int projectile);
  void Land(const RunContext& context, int projectile);
};

}  // namespace App::Battle::Processors
