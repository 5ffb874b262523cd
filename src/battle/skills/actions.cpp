/*
 * Carries out the actions that perks are built from. Each Execute takes its input from the
 * SkillContext of the current event and changes the battle through context.Lookup. Actions in one
 * perk pass results on through the context: numbers in its int fields, and entities either in
 * EffectTarget, where -1 means none, or in the EffectTargets list. Actions that create units store
 * them there, so the steps after them act on the new units. Schedules and counters outlive the
 * event in ActiveSkill, under an entity and the perk's SpaceId. Random draws share one generator,
 * so the order of actions affects the rest of the battle.
 */
#include "battle/skills/actions.h"

#include <algorithm>

#include "battle/sim/arithmetic.h"
#include "battle/sim/battle_logic.h"
#include "battle/sim/death_recorder.h"
#include "battle/sim/entity_factory.h"
#include "battle/sim/hits.h"
#include "battle/sim/processors/target_memory.h"
#include "battle/sim/status_manager.h"
#include "battle/sim/trait_decoder.h"

namespace App::Battle::Skills {
namespace {

// The result points into the source's own SummonableUnits, so it is valid only as long as that
// list is. Null means that the unit isn't listed, and the callers then create nothing.
const std::shared_ptr<UnitStats>* FindSummonable(const SkillContext& context, const std::string& unitId) {
  const auto& units = Tools::GetStats(context, Source).SummonableUnits;
  auto found = std::ranges::find(units, unitId, [](const auto& unit) -> const std::string& { return unit->Id; });
  return found == units.end() ? nullptr : &*found;
}

// Units keep their maximum in Stats and summoners in Character, so the entity must have one of the
// two.
int MaxHealth(const SkillContext& context, int entity) {
  const ComponentLookup& lookup = *context.Lookup;
  return lookup.Stats.Has(entity) ? lookup.Stats[entity]->Health : lookup.Character[entity]->Health;
}

// Requests a random cooldown for a new unit. The cooldown has no effect, because a new unit already has a longer one.
// But the random number must be drawn, because all later random numbers in the battle depend on it.
void AddRandomCooldown(SkillContext& context, int unit) {
  context.Lookup->Cooldown.AddOrUpdate(unit, RandomBelow(context, 50) - 25);
}

// Makes a new unit a target of the perk's next actions. `count` is the number of units that the perk creates: a single
// unit is stored in EffectTarget, several units in EffectTargets.
void AddAsTarget(SkillContext& context, int unit, int count) {
  // `count` is the requested number, not the number achieved. If three units are requested but the
  // unit limit allows only one, that unit still goes into EffectTargets.
  if (count == 1) context.EffectTarget = unit;
  else context.EffectTargets.Add(unit);
}

}  // namespace

// The result must stay below `range`, because SkillRandomBranch relies on it to find a branch.
// With weights 1 and 3, a draw of 0 runs the first branch and 1 to 3 the second, while a 4 would
// run none.
int RandomBelow(SkillContext& context, int range) { return context.Lookup->Logic->Rng.Next(range); }

int SourceAttack(const SkillContext& context) { return Tools::GetCurrentAttack(context, Source); }
int SourceMaxHealth(const SkillContext& context) { return Tools::GetMaxHealth(context, Source); }
int TargetHealth(const SkillContext& context) { return Tools::GetCurrentHealth(context, Target); }
int TargetMaxHealth(const SkillContext& context) { return MaxHealth(context, context.Target); }
// This getter and the next read only the single EffectTarget and ignore the EffectTargets list, so
// a perk must have chosen a single target before it uses them.
int EffectTargetHealth(const SkillContext& context) { return Tools::GetCurrentHealth(context, EffectTarget); }
int EffectTargetMaxHealth(const SkillContext& context) { return MaxHealth(context, context.EffectTarget); }

// From is read before To is written, so both can be the same field, as they are by default.
// Repeated use then compounds: with a ratio of 0.5, a Value of 40 becomes 20 and then 10.
void SkillActionScaleValue::Execute(SkillContext& context) const { context.*To = Scale(Ratio, From(context)); }

void SkillClearTargets::Execute(SkillContext& context) const {
  // Both forms must be cleared. Several actions look at EffectTarget first, so a leftover single
  // target would make them ignore a list that is filled later.
  context.EffectTarget = -1;
  context.EffectTargets.Clear();
}

void SkillRemoveSourceFromTargets::Execute(SkillContext& context) const {
  context.EffectTargets.Remove(context.Source);
  if (context.EffectTarget == context.Source) context.EffectTarget = -1;
}

void SkillSetEntityTarget::Execute(SkillContext& context) const {
  // Without a single effect target, the source keeps the target it has, even if EffectTargets has
  // entries.
  if (context.EffectTarget != -1) context.Lookup->Target.AddComponent(context.Source, context.EffectTarget);
}

void SkillScheduleReady::Execute(SkillContext& context) const {
  // A number is drawn even if MinTime equals MaxTime, so a fixed delay also advances the battle's
  // random sequence.
  int readyTime = SaturatingAdd(context.RunContext->TotalTime, context.Lookup->Logic->Rng.Next(MinTime, MaxTime));
  context.Lookup->ActiveSkill.ScheduleReady(context.Source, context.SpaceId, readyTime);
}

void SkillScheduleTrigger::Execute(SkillContext& context) const {
  // At a TotalTime of 5000, an AttackTiming of 300 gives 5300. The value comes straight from the
  // stats, so speed added by SkillAddAttackSpeed isn't considered here.
  int triggerTime = SaturatingAdd(context.RunContext->TotalTime, Tools::GetStats(context, Source).AttackTiming);
  context.Lookup->ActiveSkill.ScheduleTrigger(context.Owner, context.SpaceId, triggerTime);
}

void SkillClearSchedule::Execute(SkillContext& context) const {
  context.Lookup->ActiveSkill.Reset(context.Owner, context.SpaceId);
}

void SkillCounterReset::Execute(SkillContext& context) const {
  // Clears the counters that the targets hold for this perk. The counter of the source stays as it
  // is unless the source is one of the targets.
  ForEachTarget(context, [&](int entity) { context.Lookup->ActiveSkill.Slot(entity, context.SpaceId).Counter = 0; });
}

void SkillPlayCastEffect::Execute(SkillContext& context) const {
  auto& forwarder = *context.Lookup->EffectForwarder;
  // A single target takes precedence over the list. If there is neither, the area effect is still
  // reported, with an empty list.
  if (context.EffectTarget != -1) forwarder.OnUnitCast(effectName, context.Source, context.EffectTarget);
  else forwarder.OnUnitAoECast(effectName, context.Source, context.EffectTargets);
}

void SkillPlayAttackAnimation::Execute(SkillContext& context) const {
  context.Lookup->Animation.StartStateTransition(context.Source, AnimationStates::ToAttacking);
}

void SkillUpdateVisualPos::Execute(SkillContext& context) const {
  const ComponentLookup& lookup = *context.Lookup;
  ForEachTarget(context, [&](int entity) {
    if (!lookup.Visual.Has(entity)) return;
    // Only the visual is mirrored: an entity at 3 is shown at -3, while its simulated position
    // stays 3.
    lookup.Visual[entity]->Position = lookup.Logic->FlippedSides ? -lookup.Position[entity] : lookup.Position[entity];
  });
}

void SkillInitPerkButton::Execute(SkillContext& context) const {
  context.Lookup->Logic->Events.PerkButtonAdded(context.Source, IconName);
}

void SkillRemovePerkButton::Execute(SkillContext& context) const {
  context.Lookup->Logic->Events.PerkButtonRemoved(context.Source);
}

void SkillActionDamage::Execute(SkillContext& context) const {
  // The amount is computed once, before anyone is hurt. All targets therefore lose the same
  // amount, even if the getter reads a health value that this damage changes.
  int amount = Amount(context);
  ForEachTarget(context, [&](int entity) {
    context.Lookup->DamageApplicator->ReduceHealth(*context.RunContext, /*attacker*/ -1, entity, amount, ignoreSkills,
                                                   /*spellSource*/ false);
  });
}

void SkillActionHeal::Execute(SkillContext& context) const {
  // Computed before the loop for the same reason as in SkillActionDamage.
  int amount = Amount(context);
  ForEachTarget(context, [&](int entity) { context.Lookup->HealApplicator->Heal(entity, amount); });
}

void SkillApplyStatus::Execute(SkillContext& context) const {
  ForEachTarget(context, [&](int entity) {
    if (context.Lookup->IsCharacter(entity)) return;  // Perks only give statuses to units.
    context.Lookup->StatusManager->AddStatus(entity, status, duration, context.RunContext->TotalTime, param);
  });
}

void SkillRemoveStatus::Execute(SkillContext& context) const {
  ForEachTarget(context, [&](int entity) { context.Lookup->StatusManager->RemoveStatus(entity, Status); });
}

void SkillDisable::Execute(SkillContext& context) const {
  ForEachTarget(context, [&](int entity) { context.Lookup->StatusManager->Disable(entity, Duration); });
}

void SkillAddAura::Execute(SkillContext& context) const {
  context.Lookup->Aura.AddAura(context.Source,
                               {.AuraType = auraType, .Range = range, .Power = power, .Status = status});
}

void SkillAddAttackSpeed::Execute(SkillContext& context) const {
  ForEachTarget(context, [&](int entity) { context.Lookup->Time.IncreaseAttackBy(entity, coef); });
}

void SkillRemoveAttackSpeed::Execute(SkillContext& context) const {
  // Takes back all applications at once: a counter of 3 and a coef of 0.2 remove 0.6. The counter
  // must still hold the number of applications, so a SkillCounterReset has to come after this
  // action, not before.
  float addedSpeed = float(GetSkillSpace(context).Counter) * coef;
  ForEachTarget(context, [&](int entity) { context.Lookup->Time.IncreaseAttackBy(entity, -addedSpeed); });
}

void SkillAddAttackCooldownToSource::Execute(SkillContext& context) const {
  const UnitStats& stats = Tools::GetStats(context, Source);
  // With an AttackTiming of 300, an AttackCooldown of 700, a Scale of 2 and a Duration of 100, the
  // idle time is 1500 if CooldownOnly is set and 2100 otherwise.
  int attackTime = CooldownOnly ? stats.AttackCooldown : SaturatingAdd(stats.AttackTiming, stats.AttackCooldown);
  // The function needs its namespace here, because the member named Scale hides it.
  int idleTime = SaturatingAdd(Duration, Battle::Scale(Scale, attackTime));
  // During the cooldown, the unit makes no decisions. While idling, it can start walking but can't attack.
  context.Lookup->Cooldown.AddComponent(context.Source, CooldownSameAsIdle ? idleTime : stats.AttackCooldown);
  context.Lookup->Idling.AddComponent(context.Source, idleTime);
  // The status gets the same length as the idling, so it marks the time in which the unit can't
  // attack.
  if (status == UnitStatuses::None) return;
  context.Lookup->StatusManager->AddStatus(context.Source, status, idleTime, context.RunContext->TotalTime, 0);
}

void SkillEnergyChange::Execute(SkillContext& context) const {
  ComponentLookup& lookup = *context.Lookup;
  ForEachTarget(context, [&](int entity) {
    CombatSide side = lookup.Team[entity];
    // A unit under mind control still counts for its original summoner.
    int summoner = lookup.GetPlayer(lookup.StatusMindControl.Has(entity) ? FlipSide(side) : side);
    // The sign selects the call, and both calls get an amount that isn't negative. The change
    // applies per target: three targets of one summoner with a delta of 2 give that summoner 6.
    if (energyDelta > 0) lookup.Charging.IncChargeByAmount(summoner, energyDelta);
    else lookup.Charging.ReduceChargeByAmount(summoner, -energyDelta);
  });
}

void SkillMove::Execute(SkillContext& context) const {
  constexpr float beyondTheLane = 1000;  // The unit never arrives there, so it walks until something stops it.
  ComponentLookup& lookup = *context.Lookup;
  ForEachTarget(context, [&](int entity) {
    // A unit that is already walking keeps its speed and destination, and its running animation
    // doesn't start over.
    if (lookup.Moving.Has(entity)) return;
    float forward = Forward(lookup.Team[entity]);
    float speed = lookup.Stats[entity]->Speed;
    // Speed and destination must have the same sign, or the unit would walk away from its
    // destination. A unit with speed 2 that heads left gets -2 and -1000.
    lookup.Moving.AddComponent(entity, {.Speed = speed * forward, .Destination = beyondTheLane * forward});
    lookup.Animation.StartStateTransition(entity, AnimationStates::ToRunning);
  });
}

void SkillStop::Execute(SkillContext& context) const {
  ForEachTarget(context, [&](int entity) {
    // Only the movement ends here. No animation is started, so a perk that wants another one must
    // request it in a separate step.
    if (context.Lookup->Moving.Has(entity)) context.Lookup->Moving.RemoveComponent(entity);
  });
}

void SkillKnockback::Execute(SkillContext& context) const {
  ForEachTarget(context, [&](int entity) {
    context.Lookup->DamageApplicator->AddKnockback(entity, *context.RunContext, distance);
  });
}

void SkillMoveSkillTargets::Execute(SkillContext& context) const {
  constexpr float ownSummonerGap = 0.01F, opponentGap = 1;  // The minimum distances from the two summoners.
  ComponentLookup& lookup = *context.Lookup;
  // Computed once, before anything moves. If the source is among the targets, its own move doesn't
  // shift the destination of the others.
  float destination = Tools::GetCustomRangePointF(context, Source, Ahead);
  float leftSummonerPosition = lookup.Position[lookup.GetPlayer(CombatSide::Player)];
  float rightSummonerPosition = lookup.Position[lookup.GetPlayer(CombatSide::Enemy)];
  ForEachTarget(context, [&](int entity) {
    // IsUnit must come first, because the later conditions read unit stats, which summoners don't
    // have. Summoners, projectiles, builders and units that can leave the battlefield go to the
    // destination without limits.
    bool isRestricted = lookup.IsUnit(entity) && !lookup.IsProjectile(entity) && !lookup.Stats[entity]->IsBuilder() &&
                        !lookup.Stats[entity]->CanLeaveBattlefield;
    CombatSide side = lookup.Team[entity];
    float position = destination;
    if (isRestricted && side != CombatSide::Neutral) {
      bool isOnLeft = side == CombatSide::Player;
      float minPosition = leftSummonerPosition + (isOnLeft ? ownSummonerGap : opponentGap);
      float maxPosition = rightSummonerPosition - (isOnLeft ? opponentGap : ownSummonerGap);
      // With summoners at -10 and 10, a unit of the left side stays between -9.99 and 9, and one
      // of the right side between -9 and 9.99. If the summoners are so close that the limits
      // cross, minPosition wins, whereas std::clamp would have undefined behavior.
      position = std::max(std::min(position, maxPosition), minPosition);
    }
    lookup.Position[entity] = position;
  });
}

void SkillMultiShot::Execute(SkillContext& context) const {
  const ComponentLookup& lookup = *context.Lookup;
  if (!lookup.Visual.Has(context.Source)) return;  // The unit is still being created.
  CombatSide side = lookup.Team[context.Source];
  float start = lookup.Position[context.Source];
  float end = Tools::GetCustomRangePointF(context, Source, Tools::GetStats(context, Source).Range + BonusRange);
  // For a shooter that faces left, `end` is smaller than `start`, so the two are sorted to form a
  // valid interval.
  auto targets = lookup.TargetMemory->GetAllTargets(side, std::min(start, end), std::max(start, end));
  // Skip the target that is closest to the shooter, because the regular projectile is usually aimed at it.
  for (int i = 1; i < std::min(Shots, targets.Size()) && lookup.Manager.CanCreateEntity(); i++) {
    int index = side == CombatSide::Player ? i : targets.Size() - 1 - i;  // Targets are sorted from left to right.
    lookup.Factory->CreateProjectile(context.Source, targets[index]);
  }
}

void SkillBounceShot::Execute(SkillContext& context) const {
  ComponentLookup& lookup = *context.Lookup;
  // The source must be a projectile here. It stores the place it flies to separately from the
  // entity it is aimed at, so both have to change together.
  lookup.Projectile[context.Source].TargetPos = lookup.Position[context.Target];
  lookup.Target.AddComponent(context.Source, context.Target);
}

void SkillProjectileBlockerCheck::Execute(SkillContext& context) const {
  const ComponentLookup& lookup = *context.Lookup;
  // Replaces the event's target, so later steps, such as SkillBounceShot, work with the entity
  // found here.
  context.Target =
      lookup.TargetMemory->DetectProjectileBlocker(lookup.Team[context.Source], context.Source, context.Target);
}

void RunEffect(SkillContext& context, const std::shared_ptr<EffectStats>& stats) {
  if (!stats) return;
  ForEachTarget(context, [&](int entity) {
    // Checked for each target, because each new effect can use up the last free entity. The
    // remaining targets then get no effect.
    if (context.Lookup->Manager.CanCreateEntity()) context.Lookup->Factory->CreateEffect(context.Source, entity, stats);
  });
}

void SkillSpawnUnit::Execute(SkillContext& context) const {
  // Clearing comes before the search, so if nothing is created, later steps don't act on targets
  // from an earlier action. It also means that SelectEntity can't pick an effect target, since
  // there is none by then.
  SkillClearTargets{}.Execute(context);
  const auto* stats = FindSummonable(context, UnitId);
  if (!stats) return;
  for (int i = 0; i < Count && context.Lookup->Manager.CanCreateUnit(); i++) {
    // With a PositionOffset of 1 and a Count of 3, the offsets are 1, 0.5 and 0.
    float offset = PositionOffset - 0.5F * float(i);  // Each unit is a little behind the previous one.
    int unit = context.Lookup->Factory->CreateUnit(SelectEntity(context), *stats, offset, /*skipSkills*/ true);
    AddRandomCooldown(context, unit);
    AddAsTarget(context, unit, Count);
  }
}

void SkillCreateClones::Execute(SkillContext& context) const {
  SkillClearTargets{}.Execute(context);
  // Holds its own share of the stats instead of a reference into the component storage, which
  // could become invalid when CreateUnit adds components.
  std::shared_ptr<UnitStats> stats = context.Lookup->Stats[context.Source];
  for (int i = 1; i <= Clones && context.Lookup->Manager.CanCreateUnit(); i++) {
    // Starts at 1 so that no clone gets offset 0. A PositionOffset of -0.5 puts three clones at
    // -0.5, -1 and -1.5.
    float offset = PositionOffset * float(i);
    int unit = context.Lookup->Factory->CreateUnit(SourcePlayer(context), stats, offset, /*skipSkills*/ true);
    AddRandomCooldown(context, unit);
    AddAsTarget(context, unit, Clones);
  }
}

void SkillTransformUnit::Execute(SkillContext& context) const {
  ComponentLookup& lookup = *context.Lookup;
  const auto* stats = FindSummonable(context, unitId);
  if (!stats) return;
  // The limit is fixed before any unit changes, so it is the same for all targets. A source of
  // rank 1 with a bonus of 1 can transform units up to rank 2.
  int maxRank = TraitDecoder::GetRarityRank(Tools::GetStats(context, Source).TraitMask) + rarityBonus;

  auto canTransform = [&](int entity) {
    // Units without Health are rejected, and a transformation removes it. A unit that is listed
    // twice is therefore replaced only once.
    return lookup.IsUnit(entity) && lookup.Health.Has(entity) && !lookup.Stats[entity]->IsBuilder() &&
           TraitDecoder::GetRarityRank(lookup.Stats[entity]->TraitMask) <= maxRank;
  };
  // Returns the new unit, or the old one if none is created.
  auto transformUnit = [&](int entity) {
    if (!canTransform(entity)) return entity;
    // Kill only stops the unit. Its death is reported when the Health component is removed below.
    lookup.DamageApplicator->Kill(*context.RunContext, entity);
    lookup.Health[entity] = 0;  // The value can still be read after the component has been removed.
    lookup.Health.RemoveComponent(entity);
    lookup.DamageApplicator->StatusCleanup(entity);
    // The old unit is already dead at this point. If the unit limit is reached, it disappears
    // without a replacement and its ID remains the effect target.
    if (!lookup.Manager.CanCreateUnit()) return entity;

    CombatSide side = flipSides ? FlipSide(lookup.Team[entity]) : lookup.Team[entity];
    float offset = 0;
    if (flipSides) offset = side == CombatSide::Enemy ? 0.01F : -0.01F;  // Towards the summoner of its new side.
    int newUnit = lookup.Factory->SpawnUnitAt(lookup.GetPlayer(side), *stats, lookup.Position[entity] + offset);
    AddRandomCooldown(context, newUnit);
    return newUnit;
  };
  if (context.EffectTarget != -1) {
    context.EffectTarget = transformUnit(context.EffectTarget);
    return;
  }
  // Uses indices because each result is written back to its place, which makes the new units the
  // targets of later steps.
  for (int i = 0; i < context.EffectTargets.Size(); i++)
    context.EffectTargets.Set(i, transformUnit(context.EffectTargets[i]));
}

void SkillRessurectUnit::Execute(SkillContext& context) const {
  ComponentLookup& lookup = *context.Lookup;
  CombatSide side = lookup.Team[context.Source];
  // The limit is checked before RemoveSoul, because a soul that has been taken out can't be used
  // again. Fewer units than Amount return if souls or free entities run out.
  for (int i = 0; i < Amount && lookup.DeathRecorder->IsSoulAvailable(side) && lookup.Manager.CanCreateEntity(); i++) {
    std::shared_ptr<UnitStats> stats = lookup.DeathRecorder->RemoveSoul(side);
    int unit = lookup.Factory->SpawnUnitAt(context.Source, stats, lookup.Position[context.Source]);
    // Overrides the health from the spawn, so the visual must be updated too. With a HpRatio of
    // 0.25 and 200 health, the unit returns with 50 and is shown as 50 of 200.
    lookup.Health[unit] = Scale(HpRatio, stats->Health);
    lookup.Visual[unit]->MaxHealth = stats->Health;
    lookup.Visual[unit]->Health = lookup.Health[unit];
    if (Amount == 1) context.EffectTarget = unit;
    context.EffectTargets.Add(unit);
  }
}

}  // namespace App::Battle::Skills
