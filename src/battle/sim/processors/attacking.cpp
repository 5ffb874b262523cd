#include "battle/sim/processors/attacking.h"

#include <cmath>

#include "battle/sim/arithmetic.h"
#include "battle/sim/battle_params.h"
#include "battle/sim/entity_factory.h"
#include "battle/sim/hits.h"
#include "battle/sim/processors/decision.h"
#include "battle/sim/processors/target_memory.h"
#include "battle/sim/status_manager.h"

namespace App::Battle::Processors {

namespace {
constexpr int FleeDuration = 200000;  // Long enough for a builder to leave the lane.
}

// Units attack in the order of their IDs. A unit that was killed earlier in this pass still carries out its attack.
// Otherwise, the unit with the lower ID would win every duel.
void AttackingProcessor::Run(const RunContext& context, const EntitySet& selected) {
  for (int entity : selected) {
    int timeUntilHit = Lookup.Attacking[entity] - Scale(Lookup.Time[entity].Attack, context.FrameTime);
    if (timeUntilHit > 0) {
      Lookup.Attacking[entity] = timeUntilHit;
      continue;
    }
    if (Lookup.Stats[entity]->IsBuilder()) {  // It has already created its unit and now flees.
      Lookup.StatusManager->AddStatus(entity, UnitStatuses::Fear, FleeDuration, context.TotalTime, /*power*/ 0);
    } else {
      CarryOutAttack(context, entity);
    }
    Lookup.Cooldown.AddOrUpdate(entity, Lookup.Stats[entity]->AttackTimingEnd);
    Lookup.Idling.AddOrUpdate(entity, Lookup.Stats[entity]->AttackCooldown);
    Lookup.Attacking.RemoveComponent(entity);
    Lookup.Target.RemoveComponent(entity);
  }
}

void AttackingProcessor::CarryOutAttack(const RunContext& context, int entity) {
  if (Lookup.GlobalParams->PerfectTargetting) {  // The nearest target may have changed since the attack began.
    int nearest = Lookup.TargetMemory->GetTarget(entity, context);
    if (Lookup.TargetMemory->IsInRange(entity, nearest)) Lookup.Target[entity] = nearest;
  }
  int target = Lookup.Target[entity];
  if (!Lookup.Stats[entity]->Ranged) Lookup.HitCalculator->Hit(context, entity, target, Lookup.Position[target]);
  else if (Lookup.Manager.CanCreateProjectile()) Lookup.Factory->CreateProjectile(entity, target);
}

AnimationProcessor::AnimationProcessor(ComponentLookup& lookup, DecisionProcessor& decisions)
    : GameProcessor(lookup, {lookup.Animation}) {
  using enum AnimationStates;
  lookup.DamageApplicator->OnKilled.Add<&AnimationProcessor::Start<ToDying>>(this);
  lookup.DamageApplicator->OnStunned.Add<&AnimationProcessor::Start<ToStunned>>(this);
  decisions.OnMove.Add<&AnimationProcessor::Start<ToRunning>>(this);
  decisions.OnIdle.Add<&AnimationProcessor::Start<ToIdle>>(this);
  decisions.OnAttack.Add<&AnimationProcessor::Start<ToAttacking>>(this);
  lookup.Stunned.OnRemoved.Add<&AnimationProcessor::OnRecovered>(this);
}

void AnimationProcessor::OnRecovered(int entity) {
  if (Lookup.Health.Has(entity)) Start<AnimationStates::ToIdle>(entity);
}

void AnimationProcessor::Run(const RunContext&, const EntitySet& selected) {
  for (int entity : selected) {
    AnimationStates& newState = Lookup.Animation[entity].ChangedState;
    if (newState == AnimationStates::None) continue;
    Lookup.Visual[entity]->SetAnimationState(newState);
    newState = AnimationStates::None;
  }
}

}  // namespace App::Battle::Processors
