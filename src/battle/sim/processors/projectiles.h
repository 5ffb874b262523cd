#pragma once

#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

// Handles the hits of projectiles. They hit either their target when they arrive, or all opponents on their way. Some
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
