#pragma once

#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

// Keeps the pictures where their entities are; mirrored for the user on the right.
class VisualPositionProcessor : public GameProcessor {
public:
  explicit VisualPositionProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Visual}) {}

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;
};

}  // namespace App::Battle::Processors
