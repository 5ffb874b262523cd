#pragma once

#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

class DecisionProcessor;

// Lands the attacks that were started: after its wind-up a unit strikes or shoots, then has to recover and to wait.
class AttackingProcessor : public GameProcessor {
public:
  explicit AttackingProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Attacking}) {}

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  void Strike(const RunContext& context, int entity);
};

// Shows on the pictures what entities do. Of several changes within a step the last one counts.
class AnimationProcessor : public GameProcessor {
public:
  AnimationProcessor(ComponentLookup& lookup, DecisionProcessor& decisions);

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  template <AnimationStates State>
  void Start(int entity) {
    Lookup.Animation.StartStateTransition(entity, State);
  }
  void OnRecovered(int entity);
};

}  // namespace App::Battle::Processors
