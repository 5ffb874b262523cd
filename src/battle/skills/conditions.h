#pragma once

#include <string>

#include "battle/sim/tools.h"
#include "battle/skills/filters.h"
#include "battle/skills/graph.h"

// The conditions under which perks act. A condition isn't met if its entity doesn't exist or lacks the component being
// checked.
namespace App::Battle::Skills {

// These functions select the entity that a condition checks or an action uses.
using Tools::Selector;
constexpr Selector Source = Tools::SelectSourceEntity;
constexpr Selector Target = Tools::SelectTargetEntity;
constexpr Selector EffectTarget = Tools::SelectEffectTargetEntity;
constexpr Selector SourcePlayer = Tools::SelectSourcePlayer;

using Tools::GetSkillSpace;

enum class RelativeSides { Same, Opposite };
ENUM_NAMES(RelativeSides, Same, Opposite)

// Counts how often it is checked, separately for each unit and perk, and is met on the Limit-th check.
struct ConditionCounter {
  int Limit = 1;
  bool Repeat = false;       // Restarts the counter at the limit, so the condition is met on every Limit-th check.
  bool StayEnabled = false;  // Once met, the condition is also met on every later check.
  bool Check(SkillContext& context) const;
};

enum class NumericOperators { Lesser, Greater, Equal, LesserOrEqual, GreaterOrEqual };

struct ConditionIfCounter {
  int Value = 0;
  NumericOperators Operator = NumericOperators::Equal;
  bool Check(SkillContext& context) const;
};

struct ConditionEntityExists {
  Selector SelectEntity = Target;
  bool Check(SkillContext& context) const { return SelectEntity(context) != -1; }
};

struct ConditionTargetExists {
  bool Check(SkillContext& context) const { return context.Target != -1; }
};

struct ConditionSkillTargetExists {
  bool Check(SkillContext& context) const { return context.EffectTarget != -1 || !context.EffectTargets.Empty(); }
};

struct ConditionSkillTargetIsSource {
  bool Check(SkillContext& context) const {
    return context.EffectTarget != -1 && context.EffectTarget == context.Source;
  }
};

// Met by living entities that can fight, including summoners that attack.
struct ConditionIsUnit {
  Selector SelectEntity = Target;
  bool Check(SkillContext& context) const;
};

struct ConditionIsCharacter {
  Selector SelectEntity = Target;
  bool Check(SkillContext& context) const;
};

struct ConditionIsProjectile {
  Selector SelectEntity = Target;
  bool Check(SkillContext& context) const;
};

struct ConditionUnitIdMatch {
  std::string Id;
  Selector SelectEntity = Target;
  bool Check(SkillContext& context) const;
};

struct ConditionUnitTypeMatch {
  UnitTypes Type = UnitTypes::Fighter;
  Selector SelectEntity = Target;
  bool Check(SkillContext& context) const;
};

struct ConditionTraitMatch {
  int TraitMask = 0;
  Selector SelectEntity = Target;
  bool Check(SkillContext& context) const;
};

struct ConditionHasPerk {
  std::string Perk;
  Selector SelectEntity = Target;
  bool Check(SkillContext& context) const;
};

// Met if one of the effect targets has the perk.
struct ConditionAnyHasPerk {
  std::string Perk;
  bool Check(SkillContext& context) const;
};

struct ConditionStatusMatch {
  UnitStatuses Status = UnitStatuses::None;
  Selector SelectEntity = Target;
  bool Check(SkillContext& context) const;
};

struct ConditionUnstoppable {
  float rankRequired = 0;
  Selector SelectEntity = Target;
  bool Check(SkillContext& context) const;
};

struct ConditionHealthLevel {
  float HealthLevel = 0;  // Met if the entity has at most this fraction of its full health.
  Selector SelectEntity = Target;
  bool Check(SkillContext& context) const;
};

// Draws a random number for each check, unless IsCertain is set.
struct ConditionRandomChance {
  float Chance = 0;
  bool IsCertain = false;
  bool Check(SkillContext& context) const;
};

struct ConditionPlayerInRange {
  RelativeSides Side = RelativeSides::Same;
  float Range = 0;
  bool Check(SkillContext& context) const;
};

// Met if the event's target is within the unit's own range plus ExtraRange. If Any is set, the nearest opponent ahead
// is checked instead.
struct ConditionTargetInRange {
  float ExtraRange = 0;
  bool Any = false;
  bool Check(SkillContext& context) const;
};

struct ConditionCurrentTargetInRange {
  bool Check(SkillContext& context) const;
};

struct ConditionFriendlyDeadSoulAvailable {
  bool Check(SkillContext& context) const;
};

// Met while a timed ability is in phase `Phase`:
// - Undecided: no time has been chosen yet.
// - Waiting: the ability is waiting for the chosen time.
// - Triggering: the ability has started, and is waiting for the moment when it takes effect.
// Inline, because these conditions are checked very often.
template <Components::PersistentSkillSpace::Phases Phase>
struct ConditionTimed {
  bool Check(SkillContext& context) const { return GetSkillSpace(context).Phase == Phase; }
};
using ConditionTimedUndecided = ConditionTimed<Components::PersistentSkillSpace::Phases::Undecided>;
using ConditionTimedWaiting = ConditionTimed<Components::PersistentSkillSpace::Phases::Waiting>;
using ConditionTimedTriggering = ConditionTimed<Components::PersistentSkillSpace::Phases::Triggering>;

struct ConditionTimedIsTime {
  bool Check(SkillContext& context) const { return context.RunContext->TotalTime >= GetSkillSpace(context).NextTime; }
};

// Met if the unit itself passes the filter, or if there is no filter.
struct ConditionUseFilter {
  Skills::Filter Filter;
  bool Check(SkillContext& context) const;
};

}  // namespace App::Battle::Skills
