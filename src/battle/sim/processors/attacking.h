#pragma once

#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

class DecisionProcessor;

// Carries out attacks that have started. After the wind-up, a unit hits or shoots. It then needs time to recover, and
// has to wait before it can attack again. Builders flee instead, because they have already created their unit.
class AttackingProcessor : public GameProcessor {
public:
  explicit AttackingProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Attacking}) {}

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  void CarryOutAttack(const RunContext& context, int entity);
};

// Passes the animation states of entities to their visuals. If a state changes several times within a simulation step,
// only the last change is passed on.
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
