#pragma once

#include <span>

#include "battle/skills/actions.h"
#include "battle/skills/perk_entry.h"
#include "battle/skills/targets.h"

// The recipes for all perk types. Each one creates a trigger from a perk entry in the game database.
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

// Perks of these types can be configured to act only on every n-th event.
Trigger CastSpell(const PerkEntry& perk);
Trigger StatusAttack(const PerkEntry& perk);
Trigger AoEStatusAttack(const PerkEntry& perk);
Trigger KnockbackOnAttack(const PerkEntry& perk);
Trigger SpawnUnit(const PerkEntry& perk);
Trigger TransformUnit(const PerkEntry& perk);
Trigger TransformUnitAoE(const PerkEntry& perk);
Trigger CountedCriticalDamage(const PerkEntry& perk);

// --- Parts shared by several recipes ---

// Creates the actions that start the wind-up of a timed ability. Most timed abilities consist of three entries of one
// perk, which share its state. The first entry chooses a time. The second one waits for that time and starts the
// wind-up. The third one acts at the moment when an attack would have hit.
inline auto WindUp() {
  return Do(SkillScheduleTrigger{}, SkillPlayAttackAnimation{}, SkillInterrupt{}, SkillLog{"Scheduled triggering"});
}

inline auto Recover() { return Do(SkillAddAttackCooldownToSource{}, SkillClearSchedule{}); }

// Creates the third entry of a timed ability (see above), which runs the actions after the wind-up. Until then, the
// unit does nothing else.
template <class... Actions>
Trigger TimedExecution(Actions... actions) {
  return When(ConditionTimedTriggering{}, SkillInterrupt{}, If(ConditionTimedIsTime{}, std::move(actions)...));
}

// Creates an action that plays the effect whose name consists of the prefix and the status, such as "CastSlow".
inline SkillPlayCastEffect CastEffectFor(std::string_view prefix, UnitStatuses status) {
  return {std::string(prefix) + std::string(NameOf(status))};
}

inline const SkillApplyStatus championShield{UnitStatuses::Invulnerable, 6000};

}  // namespace App::Battle::Skills
