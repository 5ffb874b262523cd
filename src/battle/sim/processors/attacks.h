#pragma once

#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

class DecisionProcessor;

// Counts started attacks down to their hit: a blow, or a shot that flies on its own.
class AttackingProcessor : public GameProcessor {
public:
  explicit AttackingProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Attacking}) {}

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;
};

// Shows what units do: at most one change for each in a pass, the latest.
class AnimationProcessor : public GameProcessor {
public:
  AnimationProcessor(ComponentLookup& lookup, DecisionProcessor& decisions);

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;
};

}  // namespace App::Battle::Processors
