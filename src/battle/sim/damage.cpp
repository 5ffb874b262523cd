/*
 * Applies damage, stuns, deaths and knockback to units and summoners. ReduceHealth adjusts a hit
 * for statuses, perks, summoner protection and unit types, in that order, then stores the new
 * health and raises the damage events. When a unit would drop to 0, its perks may save it unless
 * skills are skipped. Otherwise Kill starts its death and HandleDeath removes Health and reports
 * the killer. Hits and kills on the Enemy side also feed the damage and hunter counters, whose
 * totals are kept in members.
 */
#include <algorithm>

#include "battle/sim/arithmetic.h"
#include "battle/sim/battle_logic.h"
#include "battle/sim/hits.h"
#include "battle/sim/processors/target_memory.h"
#include "battle/sim/skill_logic.h"
#include "battle/sim/status_manager.h"
#include "data/battle_rules.h"
#include "data/custom_settings.h"

namespace App::Battle {

using Skills::SkillEvents;

namespace {
constexpr int DyingTime = 3000;
constexpr int DefaultStunTime = 1500;
// In lane units. At a constant SlideSpeed, the slide would take 2 / 0.005 = 400 ms.
constexpr float SlideDistance = 2;
constexpr float SlideSpeed = 0.005F;
// Needs static storage, because GetAttackerId returns a reference to it.
const std::string NoId;

// A projectile counts as a unit here, so its kills are credited through its own Stats. The result
// refers to the attacker's component data and is valid only as long as that data exists.
const std::string& GetAttackerId(const ComponentLookup& lookup, int attacker) {
  if (lookup.IsUnit(attacker)) return lookup.Stats[attacker]->OriginalId;
  if (lookup.IsSpell(attacker)) return lookup.EffectStats[attacker]->Id;
  return NoId;
}

}  // namespace

void DamageApplicator::ReduceHealth(const RunContext& context, int attacker, int target, int amount, bool skipSkills,
                                    bool spellSource) {
  if (!lookup.Health.Has(target) || lookup.Projectile.Has(target)) return;
  if (lookup.StatusManager->HasStatus(target, UnitStatuses::Invulnerable)) return;

  int damage = AdjustForStatuses(attacker, target, amount, spellSource);
  bool isSummoner = lookup.IsCharacter(target);
  if (isSummoner && lookup.Character[target]->Untouchable) return;

  if (!skipSkills) {
    // Perks belong to the shooter, so a projectile is replaced by its source. The status and type
    // adjustments still use the projectile itself.
    int source = lookup.IsProjectile(attacker) ? lookup.Projectile[attacker].Source : attacker;
    auto skillResult = lookup.SkillLogic->Raise(SkillEvents::OnApplyingDamage, source, target, context, damage);
    // A perk that reacted to the hit may have killed the target.
    if (skillResult.Interrupting || !lookup.Health.Has(target)) return;
    damage = skillResult.Value;
  }
  if (isSummoner) damage = ProtectSummoner(context, target, damage);

  int finalDamage = AdjustForUnitTypes(attacker, target, damage);
  // Counts the whole hit, including damage beyond the remaining health: a hit of 50 on a target
  // with 10 health adds 50.
  ProcessDamageCounters(target, finalDamage);
  int oldHealth = lookup.Health[target];
  // An immune summoner keeps its health, but the hit still reaches the counters and events.
  int newHealth = CanReduceHealth(target) ? std::max(oldHealth - finalDamage, 0) : oldHealth;

  if (lookup.IsUnit(target)) {
    if (newHealth == 0) {
      // When a perk saves the unit, LetPerksSaveUnit has already stored its health, so the damage
      // events and HandleDeath are skipped.
      if (!skipSkills && LetPerksSaveUnit(context, target, newHealth)) return;
      Kill(context, target);
    } else if (lookup.GlobalParams->HalfHealthStunEnabled) {
      int halfHealth = lookup.Stats[target]->Health / 2;
      // Health still holds the old value while the stun perks run. The new value is stored
      // afterwards.
      if (oldHealth > halfHealth && newHealth < halfHealth) Stun(context, target);
    }
  }
  lookup.Health[target] = newHealth;
  // Compares the damage before the type advantage. If 100 becomes 150 through Enraged, the hit is
  // critical. If only the type advantage raises it to 150, it isn't, although the event reports
  // 150.
  bool isCritical = damage > amount;  // The damage has been increased, for example by a perk.
  if (isCritical) OnCriticallyDamaged(target, finalDamage);
  else OnDamaged(target, finalDamage);
  // Summoners die here too. They never go through Kill, so they don't slide or get a Stunned
  // component.
  if (newHealth <= 0) HandleDeath(attacker, target);
}

int DamageApplicator::AdjustForStatuses(int attacker, int target, int damage, bool spellSource) const {
  const GlobalBattleParams& params = *lookup.GlobalParams;
  if (spellSource && lookup.IsUnit(target) && lookup.Stats[target]->Fragile) {
    // Spells kill fragile units. The damage is always increased, so that the hit counts as critical.
    damage = std::max(damage + 1, lookup.Health[target]);
  }
  if (lookup.StatusManager->HasStatus(attacker, UnitStatuses::Enraged)) {
    damage = Scale(params.EnragedBonusDamageCoef, damage);
  }
  // A Power of exactly 2 isn't enough.
  bool isStronglyFrozen = lookup.StatusFrozen.Has(target) && lookup.StatusFrozen[target].Power > 2;
  if (isStronglyFrozen) {
    damage = Scale(params.FrozenExtraDamageCoef, damage);
  }
  return damage;
}

int DamageApplicator::AdjustForUnitTypes(int attacker, int target, int damage) const {
  // Spells and summoners have no unit type, so their damage is left unscaled.
  if (!lookup.IsUnit(attacker) || !lookup.IsUnit(target)) return damage;
  UnitTypes attackerType = lookup.Stats[attacker]->UnitType;
  return Scale(lookup.GlobalParams->GetTypeAdvantage(attackerType, lookup.Stats[target]->UnitType), damage);
}

// Returns true if a perk has interrupted the death. `health` is passed by reference so that the
// caller continues with the perk's value.
bool DamageApplicator::LetPerksSaveUnit(const RunContext& context, int unit, int& health) {
  auto skillResult = lookup.SkillLogic->Raise(SkillEvents::OnMinionDying, unit, /*target*/ -1, context);
  health = skillResult.Value;  // 0 unless a perk has changed it.
  lookup.Health[unit] = health;
  // There is no later event to update the surviving unit's visual, so do it here.
  if (skillResult.Interrupting && lookup.Visual.Has(unit)) lookup.Visual[unit]->Health = health;
  return skillResult.Interrupting;
}

// Returns the damage that remains after the summoner's defenses, and triggers their side effects.
// Must run before the new health is stored, because the knockback check needs the old health. The
// caps are shares of full health, and a cap of 0 is disabled.
int DamageApplicator::ProtectSummoner(const RunContext& context, int summoner, int damage) {
  const Db::SummonerDefense& defense = *lookup.GlobalParams->SummonerDefense;
  int fullHealth = lookup.Character[summoner]->Health;
  auto shareOfHealth = [&](float share) { return share * float(fullHealth); };

  damage = Scale(defense.DamageMultiplier, damage);
  if (defense.HardCapPerHit > 0) damage = Truncate(std::min(float(damage), shareOfHealth(defense.HardCapPerHit)));
  if (defense.SoftCapPerHit > 0) {
    int softCap = Truncate(shareOfHealth(defense.SoftCapPerHit));
    if (damage > softCap) {
      // Only the part above the soft cap is reduced, by raising it to the power of SoftCapRatio.
      // With a soft cap of 100 and a ratio of 0.5, a hit of 200 becomes 100 + 10 = 110.
      double reducedExcess = Power(damage - softCap, double(defense.SoftCapRatio));
      damage = Truncate(reducedExcess + softCap);
    }
  }
  if (defense.ShieldEnabled) {  // Protects the summoner from subsequent hits.
    lookup.StatusManager->AddStatus(summoner, UnitStatuses::Invulnerable, ToMilliseconds(defense.ShieldDuration),
                                    context.TotalTime, 0);
  }
  int knockbackStep = Truncate(shareOfHealth(defense.KnockbackStep));
  // A step below 1 would cause a division by zero below.
  if (defense.KnockbackEnabled && knockbackStep >= 1) {
    int health = lookup.Health[summoner];
    // True if the hit crosses a multiple of the step. With a step of 250, going from 600 to 450
    // changes the quotient from 2 to 1 and pushes units away. A hit that crosses several steps
    // still pushes only once.
    if ((health - damage) / knockbackStep < health / knockbackStep) SummonerAoeKnockback(summoner, context);
  }
  const Db::AntiSnowball& antiSnowball = *lookup.GlobalParams->AntiSnowball;
  if (antiSnowball.SMEnergyBoost) {  // The summoner gains energy for the health it loses.
    float lostShare = float(damage) / float(fullHealth);
    // Losing 100 of 1000 health with a MaxCharge of 10 and a multiplier of 2 yields 0.1 * 10 * 2 =
    // 2 energy.
    float energy = lostShare * float(lookup.Charging[summoner].MaxCharge) * antiSnowball.SMEnergyMultiplier;
    // Has to be read before the increase, which may itself fill the charge.
    bool isFull = lookup.Charging.IsFull(lookup.Charging[summoner]);
    lookup.Charging.IncChargeByAmount(summoner, energy);
    if (!isFull && energy > 0) OnEnergyForDamage(summoner, energy);
  }
  return damage;
}

bool DamageApplicator::CanReduceHealth(int target) const {
  return !lookup.IsCharacter(target) || !lookup.GlobalParams->SummonerDefense->Immunity;
}

// Completes the death of an entity. Removing the Health component notifies all other parts of the battle.
void DamageApplicator::HandleDeath(int attacker, int target) {
  // Stats, Team and Visual are still read below, so whatever reacts to this removal must not
  // delete the entity at once.
  if (lookup.Health.Has(target)) lookup.Health.RemoveComponent(target);
  StatusCleanup(target);
  if (attacker == -1) return;  // Not killed by a unit or spell, but by poison, for example.
  const std::string& attackerId = GetAttackerId(lookup, attacker);
  const std::string& targetId = lookup.IsUnit(target) ? lookup.Stats[target]->OriginalId : NoId;
  OnUnitKilledUnit(attackerId, targetId, attacker);
  ProcessHunterCounter(attackerId, targetId, target);
}

// Makes a dying unit slide backwards. Its body stays on the lane for DyingTime, then StunnedProcessor deletes it.
void DamageApplicator::Kill(const RunContext& context, int entity) {
  SlideBack(entity);
  lookup.Attacking.RemoveComponent(entity);
  lookup.Stunned.AddComponent(entity, {context.TotalTime, SaturatingAdd(context.TotalTime, DyingTime)});
  OnKilled(entity);
}

// A StunDuration of 0 means the default time, but SlideBack ignores such a unit, so it is stunned
// on the spot.
void DamageApplicator::Stun(const RunContext& context, int entity) {
  lookup.SkillLogic->Raise(SkillEvents::OnMinionStunned, entity, /*target*/ -1, context);
  SlideBack(entity);
  lookup.Attacking.RemoveComponent(entity);
  int duration = lookup.Stats[entity]->StunDuration;
  if (duration == 0) duration = DefaultStunTime;
  lookup.Stunned.AddComponent(entity, {context.TotalTime, SaturatingAdd(context.TotalTime, duration)});
  OnStunned(entity);
}

// Makes the unit slide backwards. StunnedProcessor slows it down and stops it.
void DamageApplicator::SlideBack(int entity) {
  if (lookup.Stats[entity]->StunDuration <= 0) return;  // StunnedProcessor wouldn't slow the unit down.
  float backward = -Forward(lookup.Team[entity]);
  float destination = lookup.Position[entity] + SlideDistance * backward;
  lookup.Moving.AddComponent(entity, {.Speed = SlideSpeed * backward, .Destination = destination});
}

void DamageApplicator::StatusCleanup(int entity) {
  if (lookup.Aura.Has(entity)) lookup.Aura.RemoveComponent(entity);
  using enum UnitStatuses;
  for (UnitStatuses status : {Dazed, Slow, Berserk, Haste, Frozen, Fear, MindControl, Enraged}) {
    // Goes through StatusManager, because nothing else may change the status lists.
    lookup.StatusManager->RemoveStatus(entity, status);
  }
}

void DamageApplicator::AddKnockback(int entity, const RunContext& context, float distance) {
  // Dying units have no Health and can't be pushed. A running knockback is neither extended nor
  // replaced.
  if (!lookup.IsUnit(entity) || !lookup.Health.Has(entity) || lookup.Knockback.Has(entity)) return;
  bool resistsKnockback = lookup.StatusUnstoppable.Has(entity) && lookup.StatusUnstoppable[entity].Power >= 0.5F;
  if (resistsKnockback) return;
  if (lookup.Stats[entity]->Featherweight) {
    distance *= lookup.GlobalParams->FeatherWeightCoef;
    lookup.SkillLogic->OnPerkActed("Featherweight", SkillEvents::None, entity, -1);
  }
  lookup.Knockback.AddComponent(entity,
                                {.StartTime = context.TotalTime, .Distance = distance, .RemainingDistance = distance});
  StopWalking(entity);
}

void DamageApplicator::StopWalking(int entity) {
  if (!lookup.Moving.Has(entity)) return;
  lookup.Moving.RemoveComponent(entity);
  // A dying unit must keep its current animation instead of returning to idle.
  if (lookup.Health.Has(entity)) lookup.Animation.StartStateTransition(entity, AnimationStates::ToIdle);
}

void DamageApplicator::SummonerAoeKnockback(int summoner, const RunContext& context) {
  const Db::SummonerDefense& defense = *lookup.GlobalParams->SummonerDefense;
  for (int entity : lookup.TargetMemory->GetAllTargetsFor(lookup.Team[summoner], lookup.Position[summoner],
                                                          defense.KnockbackRange)) {
    // Stricter than AddKnockback: here Unstoppable protects at any Power, not just from 0.5.
    if (lookup.StatusUnstoppable.Has(entity)) continue;
    AddKnockback(entity, context, defense.KnockbackDistance);
    StopWalking(entity);  // AddKnockback ignores units that are already being pushed, but they have to stop, too.
  }
}

void DamageApplicator::ProcessDamageCounters(int target, int amount) {
  const Db::BattleDamageCounter& counter = *lookup.GlobalParams->DamageCounter;
  if (!counter.Enabled || lookup.Team[target] != CombatSide::Enemy) return;
  bool isCounted = (lookup.IsUnit(target) && counter.CountUnits) || (lookup.IsCharacter(target) && counter.CountPlayer);
  if (!isCounted) return;
  PlayerDamageCounter += amount;
  // One hit can pass several tiers. With tiers of 100, 300 and 600, a total of 350 moves from tier
  // 0 to tier 2. The first condition keeps the tier a valid index, so the last threshold is never
  // compared.
  while (DamageCounterTier + 1 < int(counter.DamageTiers.size()) &&
         PlayerDamageCounter >= counter.DamageTiers[size_t(DamageCounterTier)]) {
    DamageCounterTier++;
  }
  OnDamageCounterChange(amount, PlayerDamageCounter, DamageCounterTier);
}

// Scores points if a hunter has killed an enemy. `attackerId` and `targetId` are the IDs of the units' cards, and
// `target` is the entity that was killed.
void DamageApplicator::ProcessHunterCounter(const std::string& attackerId, const std::string& targetId, int target) {
  const Db::BattleHunterCounter& counter = *lookup.GlobalParams->HunterCounter;
  if (!counter.Enabled || lookup.Team[target] != CombatSide::Enemy) return;
  // A summoner has no ID here and is worth no points.
  int points = targetId.empty() ? 0 : counter.GetScore(lookup.Logic->Config.Data, attackerId, targetId);
  HunterScore += points;
  // Raised for every counted kill, even if it scored no points.
  OnHunterCounterChange(HunterScore);
  if (points > 0) OnScoreIncreased(lookup.Visual[target], points);
}

}  // namespace App::Battle
