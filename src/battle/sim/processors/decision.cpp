#include "battle/sim/processors/decision.h"

#include <algorithm>
#include <cmath>

#include "battle/sim/arithmetic.h"
#include "battle/sim/entity_factory.h"
#include "battle/sim/processors/target_memory.h"
#include "battle/sim/skill_logic.h"

namespace App::Battle::Processors {

using Skills::SkillEvents;

namespace {
// The destination of walking units. They never reach it, so they walk until something stops them.
constexpr float BeyondTheLane = 1000;
}  // namespace

DecisionProcessor::DecisionProcessor(ComponentLookup& lookup)
    : GameProcessor(lookup, {lookup.Health, lookup.Stats},
                    {lookup.StatusChicken, lookup.Attacking, lookup.Stunned, lookup.StatusDazed, lookup.StatusFear,
                     lookup.StatusFrozen, lookup.Cooldown}) {}

void DecisionProcessor::Run(const RunContext& context, const EntitySet& selected) {
  for (int entity : selected) Decide(context, entity);
}

void DecisionProcessor::Decide(const RunContext& context, int entity) {
  if (IsBusy(entity)) return;
  if (Lookup.SkillLogic->Raise(SkillEvents::OnMinionThinking, entity, /*target*/ -1, context).Interrupting)
    return Stop(entity);

  int target = Lookup.TargetMemory->GetTarget(entity, context);
  if (Lookup.TargetMemory->IsInRange(entity, target)) HandleTarget(context, entity, target);
  else Advance(context, entity);
}

// Returns true if the unit can't make a decision now. Rechecks some of the filter's conditions, because another unit's
// decision in the same run may have affected this unit. Knockbacks are only checked here: the filter doesn't exclude
// units that are being pushed back.
bool DecisionProcessor::IsBusy(int entity) const {
  return !Lookup.Health.Has(entity) || Lookup.Cooldown.Has(entity) || Lookup.Attacking.Has(entity) ||
         (Lookup.Knockback.Has(entity) && Lookup.Knockback[entity].RemainingDistance > 0);
}

// Starts an attack on a target within range. A builder creates its unit first. Its attack is then only a delay, after
// which AttackingProcessor makes it flee.
void DecisionProcessor::HandleTarget(const RunContext& context, int entity, int target) {
  bool isBuilder = Lookup.Stats[entity]->IsBuilder();
  if (isBuilder) BuildProduct(entity);

  // Units that can't attack ignore their target and keep walking.
  const UnitStats& stats = *Lookup.Stats[entity];
  bool hasAttackTime = SaturatingAdd(stats.AttackCooldown, stats.AttackTiming) >= 1;
  bool canAttack = hasAttackTime && (isBuilder || stats.Attack >= 1);
  if (!canAttack) return;
  if (Lookup.Idling.Has(entity)) return Stop(entity);  // Still has to wait after its last attack.
  if (Lookup.SkillLogic->Raise(SkillEvents::OnAttacking, entity, target, context).Interrupting) return;

  bool wasWalking = Lookup.Moving.Has(entity);
  Lookup.Moving.RemoveComponent(entity);
  bool isUntouchable = target == Lookup.GetPlayer(CombatSide::Enemy) && Lookup.Character[target]->Untouchable;
  if (isUntouchable && !isBuilder) {  // The unit stands in front of the summoner and does nothing.
    if (wasWalking && Lookup.Health.Has(entity)) {
      Lookup.Animation.StartStateTransition(entity, AnimationStates::ToIdle);
    }
    return;
  }
  Lookup.Target.AddComponent(entity, target);
  Lookup.Attacking.AddComponent(entity, Lookup.Stats[entity]->AttackTiming);
  OnAttack(entity);
}

void DecisionProcessor::Advance(const RunContext& context, int entity) {
  if (Lookup.Moving.Has(entity) || Lookup.Stats[entity]->Speed <= 0) return;
  if (Lookup.SkillLogic->Raise(SkillEvents::OnMinionPushing, entity, /*target*/ -1, context).Interrupting) {
    Lookup.Moving.RemoveComponent(entity);  // A perk may have made the unit walk in the meantime.
    return;
  }
  float forward = Forward(Lookup.Team[entity]);
  Lookup.Moving.AddComponent(entity, {Lookup.Stats[entity]->Speed * forward, BeyondTheLane * forward});
  OnMove(entity);
}

void DecisionProcessor::BuildProduct(int builder) {
  const UnitStats& stats = *Lookup.Stats[builder];
  float pos = Lookup.Position[builder];
  if (stats.HasPerk("#MaxBuildRange")) pos = ClipBuildRangePos(stats.Range, pos);
  auto product = Lookup.ActiveSkill[builder].Product;
  if (product && Lookup.Manager.CanCreateEntity()) Lookup.Factory->SpawnUnitAt(builder, product, pos);
  Lookup.Moving.RemoveComponent(builder);
}

// Keeps the position at least `range` away from both summoners. If the lane is too short for that, only keeps the
// distance from the summoner on the right.
float DecisionProcessor::ClipBuildRangePos(float range, float pos) const {
  float left = Lookup.Position[Lookup.GetPlayer(CombatSide::Player)] + range;
  float right = Lookup.Position[Lookup.GetPlayer(CombatSide::Enemy)] - range;
  return std::min(std::max(pos, left), right);
}

void DecisionProcessor::Stop(int entity) {
  if (!Lookup.Moving.Has(entity)) return;
  Lookup.Moving.RemoveComponent(entity);
  // A perk that is about to act has already started its own animation.
  bool isSkillTriggering = Lookup.ActiveSkill.Has(entity) && Lookup.ActiveSkill.IsAnySlotTriggering(entity);
  if (!isSkillTriggering && Lookup.Health.Has(entity)) OnIdle(entity);
}

}  // namespace App::Battle::Processors
