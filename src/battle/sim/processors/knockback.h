#pragma once

#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

// Pushes units back toward their own summoner; for a while after that they can't be pushed again.
class KnockbackProcessor : public GameProcessor {
public:
  explicit KnockbackProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Knockback}) {}

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;
};

}  // namespace App::Battle::Processors
