#pragma once

#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

// What shots do on their way and where they arrive: hit their target, hurt everybody they pass, or fly back home.
class ProjectileProcessor : public GameProcessor {
public:
  explicit ProjectileProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Projectile}) {}

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  void ReturnToSource(int shot);
  void Land(const RunContext& context, int shot);
};

}  // namespace App::Battle::Processors
