/*
 * Turns attacks and heals into changes of health. Single hits and area hits both end in TryHit,
 * where a skill can cancel the damage before DamageApplicator deals it. SplashHeal finds allies
 * with TargetMemory and leaves the capping of their health to HealApplicator.
 */
#include "battle/sim/hits.h"

#include <algorithm>

#include "battle/sim/processors/target_memory.h"
#include "battle/sim/skill_logic.h"

namespace App::Battle {

using Skills::SkillEvents;

void HitCalculator::Hit(const RunContext& context, int attacker, int target, float targetPosition) {
  const UnitStats& stats = *lookup.Stats[attacker];
  if (stats.Splash) {
    // Hits all opponents around the target, even if the target has died. `targetPosition` only determines where the
    // splash is shown.
    float center = lookup.Position[target];
    // A center of 10 and a SplashRange of 2 cover 8 to 12.
    ReduceHealthInArea(context, lookup.Team[attacker], attacker, center - stats.SplashRange, center + stats.SplashRange,
                       stats.Attack);
    OnSplashHit(attacker, targetPosition);
    return;
  }
  OnHit(attacker, target);
  // OnHit is raised even if the target has lost its Health component, but damage needs one.
  if (lookup.Health.Has(target)) TryHit(context, attacker, target, stats.Attack);
}

void HitCalculator::HitInArea(const RunContext& context, int attacker, float left, float right, int power) {
  // Callers may pass the bounds in either order: 7 and 3 search from 3 to 7.
  ReduceHealthInArea(context, lookup.Team[attacker], attacker, std::min(left, right), std::max(left, right), power);
}

void HitCalculator::HitInArea(const RunContext& context, int attacker, float left, float right) {
  HitInArea(context, attacker, left, right, lookup.Stats[attacker]->Attack);
}

void HitCalculator::ReduceHealthInArea(const RunContext& context, CombatSide side, int attacker, float left,
                                       float right, int amount) {
  for (int target : lookup.TargetMemory->GetAllTargets(side, left, right)) TryHit(context, attacker, target, amount);
}

void HitCalculator::TryHit(const RunContext& context, int attacker, int target, int amount) {
  // Skills react before the damage. An interruption only spares this target, and an area hit goes
  // on with the next one.
  if (lookup.SkillLogic->Raise(SkillEvents::OnHitting, attacker, target, context).Interrupting) return;
  lookup.DamageApplicator->ReduceHealth(context, attacker, target, amount, /*skipSkills*/ false,
                                        /*spellSource*/ false);
}

void HitCalculator::SplashHeal(CombatSide side, float center, float range, int amount, bool ignoreCharacters) {
  static const Skills::FilterUnitOnly unitsOnly;
  // TargetMemory finds the opponents of a side. To find allies, pass the opposite side.
  CombatSide opponent = side == CombatSide::Player ? CombatSide::Enemy : CombatSide::Player;
  const Skills::FilterCondition* filter = ignoreCharacters ? &unitsOnly : nullptr;
  for (int ally : lookup.TargetMemory->GetAllTargetsFor(opponent, center, range, filter)) {
    lookup.HealApplicator->Heal(ally, amount);
  }
}

void HealApplicator::Heal(int entity, int amount) {
  int maxHealth = 1000;  // For entities that are neither units nor summoners.
  if (lookup.IsUnit(entity)) maxHealth = lookup.Stats[entity]->Health;
  else if (lookup.IsCharacter(entity)) maxHealth = lookup.Character[entity]->Health;
  int& health = lookup.Health[entity];
  // Entities at full health don't raise OnHealed.
  if (health >= maxHealth) return;
  // The 64-bit sum can't overflow before it is capped: 90 plus 30 with a maximum of 100 gives 100.
  health = int(std::min<int64_t>(int64_t{health} + amount, maxHealth));
  OnHealed(entity);
}

}  // namespace App::Battle
