#pragma once

#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

// What every unit that is free to act does next: walk on, stop, start an attack on who has come within its range, or
// put up what it carries. The others carry it out.
class DecisionProcessor : public GameProcessor {
public:
  explicit DecisionProcessor(ComponentLookup& lookup);

  Event<int> OnMove;    // Started walking.
  Event<int> OnAttack;  // Started an attack.
  Event<int> OnIdle;    // Stopped walking, with no skill about to come.

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  void Decide(const RunContext& context, int entity);
  void ActOn(const RunContext& context, int entity, int target);
  void Advance(const RunContext& context, int entity);
  void BuildProduct(int builder);
  void Stop(int entity);
  bool IsBusy(int entity) const;
  float ClipBuildRangePos(float range, float pos) const;
};

}  // namespace App::Battle::Processors
