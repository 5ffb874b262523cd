#pragma once

#include <string>

#include "battle/sim/component_lookup.h"
#include "battle/sim/ecs/scheduler.h"

namespace App::Battle {

using Lib::ECS::RunContext;

// Applies damage to units and summoners. Handles the protection of summoners and the consequences of damage: deaths,
// stuns, knockbacks, and live event scores.
class DamageApplicator {
public:
  explicit DamageApplicator(ComponentLookup& lookup) : lookup(lookup) {}

  // `attacker` can be -1. If `skipSkills` is true, perks don't react to the damage or to a death.
  void ReduceHealth(const RunContext& context, int attacker, int target, int amount, bool skipSkills, bool spellSource);
  void Kill(const RunContext& context, int entity);
  void Stun(const RunContext& context, int entity);
  void StatusCleanup(int entity);  // Removes the auras and statuses that end when a unit dies.
  void AddKnockback(int entity, const RunContext& context, float distance);

  int PlayerDamageCounter = 0;  // Damage done to the right side. Db::BattleDamageCounter determines what is counted.
  int DamageCounterTier = 0;
  int HunterScore = 0;

  Event<int, int> OnDamaged;  // Entity, amount. Critical hits raise OnCriticallyDamaged instead.
  Event<int, int> OnCriticallyDamaged;
  Event<int, float> OnEnergyForDamage;  // Summoner, energy gained for lost health.
  Event<int> OnStunned;
  Event<int> OnKilled;
  Event<const std::string&, const std::string&, int> OnUnitKilledUnit;  // Killer's ID, victim's ID, killer.
  Event<int, int, int> OnDamageCounterChange;  // New damage, total damage, index of the current tier.
  Event<int> OnHunterCounterChange;
  Event<IVisualUnit*, int> OnScoreIncreased;

private:
  // Returns the damage, adjusted for the statuses of both entities and for spells that hit a fragile unit.
  int AdjustForStatuses(int attacker, int target, int damage, bool spellSource) const;
  int AdjustForUnitTypes(int attacker, int target, int damage) const;
  // Lets perks react when a unit is about to die, and sets `health` to the resulting health. Returns true if the unit
  // survives.
  bool LetPerksSaveUnit(const RunContext& context, int unit, int& health);
  int ProtectSummoner(const RunContext& context, int summoner, int damage);  // Returns the remaining damage.
  bool CanReduceHealth(int target) const;
  void HandleDeath(int attacker, int target);
  void SlideBack(int entity);
  void StopWalking(int entity);
  void SummonerAoeKnockback(int summoner, const RunContext& context);
  void ProcessDamageCounters(int target, int amount);
  void ProcessHunterCounter(const std::string& attackerId, const std::string& targetId, int target);

  ComponentLookup& lookup;
};

// Heals entities, up to their maximum health.
class HealApplicator {
public:
  explicit HealApplicator(ComponentLookup& lookup) : lookup(lookup) {}
  void Heal(int entity, int amount);
  Event<int> OnHealed;

private:
  ComponentLookup& lookup;
};

// Determines which entities an attack hits. The perks of the attacker and the target can prevent a hit.
class HitCalculator {
public:
  explicit HitCalculator(ComponentLookup& lookup) : lookup(lookup) {}

  void Hit(const RunContext& context, int attacker, int target, float targetPosition);
  void HitInArea(const RunContext& context, int attacker, float left, float right, int power);
  void HitInArea(const RunContext& context, int attacker, float left, float right);  // Uses the attacker's Attack.
  void ReduceHealthInArea(const RunContext& context, CombatSide side, int attacker, float left, float right,
                          int amount);
  void SplashHeal(CombatSide side, float center, float range, int amount, bool ignoreCharacters);

  Event<int, int> OnHit;          // Attacker, target.
  Event<int, float> OnSplashHit;  // Attacker, target position.

private:
  void TryHit(const RunContext& context, int attacker, int target, int amount);

  ComponentLookup& lookup;
};

}  // namespace App::Battle
