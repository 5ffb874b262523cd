#pragma once

#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

// Lets projectiles hit: either their target when they arrive, or all opponents on their way. Some of them fly back.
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
