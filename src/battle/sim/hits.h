#pragma once

#include <string>

#include "battle/sim/component_lookup.h"
#include "battle/sim/ecs/scheduler.h"

namespace App::Battle {

using Lib::ECS::RunContext;

// The only place where health goes down: defence, death, stuns and pushes, and the scores of event battles.
class DamageApplicator {
public:
  explicit DamageApplicator(ComponentLookup& lookup) : lookup(lookup) {}

  // The attacker can be -1. Without skills, neither side's perks have a say.
  void ReduceHealth(const RunContext& context, int attacker, int target, int amount, bool skipSkills, bool spellSource);
  void Kill(const RunContext& context, int entity);
  void Stun(const RunContext& context, int entity);
  void StatusCleanup(int entity);  // Takes what doesn't outlast death.
  void AddKnockback(int entity, const RunContext& context, float distance);

  int PlayerDamageCounter = 0;  // Done to the right side, where the battle counts it.
  int DamageCounterTier = 0;
  int HunterScore = 0;

  Event<int, int> OnDamaged;  // Entity, amount: one of these two for each hit.
  Event<int, int> OnCriticallyDamaged;
  Event<int> OnStunned;
  Event<int> OnKilled;
  Event<const std::string&, const std::string&, int> OnUnitKilledUnit;  // Attacker's id, target's id, attacker.
  Event<int, int, int> OnDamageCounterChange;                           // Amount, total, tier.
  Event<int> OnHunterCounterChange;
  Event<IVisualUnit*, int> OnScoreIncreased;

private:
  int DefendSummoner(const RunContext& context, int summoner, int damage);  // The damage that is left.
  bool CanReduceHealth(int target) const;
  void Die(int attacker, int target);
  void SlideBack(int entity);
  void Halt(int entity);
  void SummonerAoeKnockback(int summoner, const RunContext& context);
  void ProcessDamageCounters(int target, int amount);
  void ProcessHunterCounter(const std::string& attackerId, const std::string& targetId, int target);

  ComponentLookup& lookup;
};

// The only place where health goes up, to the entity's maximum at most.
class HealApplicator {
public:
  explicit HealApplicator(ComponentLookup& lookup) : lookup(lookup) {}
  void Heal(int entity, int amount);
  Event<int> OnHealed;

private:
  ComponentLookup& lookup;
};

// Finds whom a strike touches and lets the perks of both have their say about each hit.
class HitCalculator {
public:
  explicit HitCalculator(ComponentLookup& lookup) : lookup(lookup) {}

  void Hit(const RunContext& context, int attacker, int target, float aimSpot);
  void HitInArea(const RunContext& context, int attacker, float left, float right, int power);
  void HitInArea(const RunContext& context, int attacker, float left, float right);  // With the attacker's attack.
  void ReduceHealthInArea(const RunContext& context, CombatSide source, int attacker, float left, float right,
                          int amount);
  void SplashHeal(CombatSide source, float center, float range, int amount, bool ignoreCharacters);

  Event<int, int> OnHit;          // Attacker, target.
  Event<int, float> OnSplashHit;  // Attacker, where it aimed.

private:
  void Strike(const RunContext& context, int attacker, int target, int amount);

  ComponentLookup& lookup;
};

}  // namespace App::Battle
