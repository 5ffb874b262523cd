#pragma once

#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

// What every unit that is free to act does next: stand, walk, attack, or put up what it builds.
class DecisionProcessor : public GameProcessor {
public:
  explicit DecisionProcessor(ComponentLookup& lookup);

  Event<int> OnMove;
  Event<int> OnAttack;
  Event<int> OnIdle;  // It stopped walking.

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;
};

}  // namespace App::Battle::Processors
