#pragma once

#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

// Shots hit where their target stood when they were fired, or all that they fly through.
class ProjectileProcessor : public GameProcessor {
public:
  explicit ProjectileProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Projectile}) {}

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;
};

}  // namespace App::Battle::Processors
