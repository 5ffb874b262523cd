#pragma once

#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

// With every pulse auras hurt, heal or hold a status on those who stand in them.
class AuraProcessor : public GameProcessor {
public:
  explicit AuraProcessor(ComponentLookup& lookup);

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;
};

}  // namespace App::Battle::Processors
