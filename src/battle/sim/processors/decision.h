#pragma once

#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

// Decides what each unit does next unless it is busy: walk, stop, attack a target within range or, if it is a builder,
// create its unit. Other processors carry out movements and attacks.
class DecisionProcessor : public GameProcessor {
public:
  explicit DecisionProcessor(ComponentLookup& lookup);

  Event<int> OnMove;    // The unit has started walking.
  Event<int> OnAttack;  // The unit has started an attack.
  Event<int> OnIdle;    // The unit has stopped, and none of its skills is about to trigger.

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  void Decide(const RunContext& context, int entity);
  void HandleTarget(const RunContext& context, int entity, int target);
  void Advance(const RunContext& context, int entity);
  void BuildProduct(int builder);
  void Stop(int entity);
  bool IsBusy(int entity) const;
  float ClipBuildRangePos(float range, float pos) const;
};

}  // namespace App::Battle::Processors
