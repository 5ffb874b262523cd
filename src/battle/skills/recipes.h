#pragma once

#include <span>

#include "battle/skills/actions.h"
#include "battle/skills/perk_entry.h"
#include "battle/skills/targets.h"

// What each type of perk does: one short recipe for each.
namespace App::Battle::Skills {

struct PerkType {
  std::string_view Name;
  Trigger (*Recipe)(const PerkEntry& perk);
};

std::span<const PerkType> TargetingPerks();
std::span<const PerkType> DamagePerks();
std::span<const PerkType> TimedPerks();
std::span<const PerkType> SpawnPerks();
std::span<const PerkType> CombatPerks();

// Their actions can also wait for every so-many-th event.
Trigger CastSpell(const PerkEntry& perk);
Trigger StatusAttack(const PerkEntry& perk);
Trigger AoEStatusAttack(const PerkEntry& perk);
Trigger KnockbackOnAttack(const PerkEntry& perk);
Trigger SpawnUnit(const PerkEntry& perk);
Trigger TransformUnit(const PerkEntry& perk);
Trigger TransformUnitAoE(const PerkEntry& perk);
Trigger CountedCriticalDamage(const PerkEntry& perk);

// --- What several recipes share ---

// A timed ability goes round in its perk's slot: one entry picks a time, the next waits for it and then winds up, the
// last acts at the moment at which a blow would have landed. So all three stand in one perk.
inline auto WindUp() {
  return Do(SkillScheduleTrigger{}, SkillPlayAttackAnimation{}, SkillInterrupt{}, SkillLog{"Scheduled triggering"});
}

inline auto Recover() { return Do(SkillAddAttackCooldownToSource{}, SkillClearSchedule{}); }

// From winding up to acting, the unit does nothing else.
template <class... Actions>
Trigger TimedExecution(Actions... actions) {
  return When(ConditionTimedTriggering{}, SkillInterrupt{}, If(ConditionTimedIsTime{}, std::move(actions)...));
}

// "Cast" and Slow are the effect CastSlow.
inline SkillPlayCastEffect CastEffectFor(std::string_view prefix, UnitStatuses status) {
  return {std::string(prefix) + std::string(NameOf(status))};
}

inline const SkillApplyStatus championShield{UnitStatuses::Invulnerable, 6000};

}  // namespace App::Battle::Skills
