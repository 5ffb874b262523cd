#pragma once

#include <string>

#include "battle/sim/tools.h"
#include "battle/skills/filters.h"
#include "battle/skills/graph.h"

// What a perk asks before it acts. A question about nobody, or about something that the asked doesn't have, is
// answered with no.
namespace App::Battle::Skills {

// Whom a question or an action is about.
using Tools::Selector;
constexpr Selector Source = Tools::SelectSourceEntity;
constexpr Selector Target = Tools::SelectTargetEntity;
constexpr Selector EffectTarget = Tools::SelectEffectTargetEntity;
constexpr Selector SourcePlayer = Tools::SelectSourcePlayer;

using Tools::GetSkillSpace;

enum class RelativeSides { Same, Opposite };
ENUM_NAMES(RelativeSides, Same, Opposite)

// Counts how often it was asked, for each unit and perk, and says yes at the Limit-th time.
struct ConditionCounter {
  int Limit = 1;
  bool Repeat = false;       // And at every further Limit-th.
  bool StayEnabled = false;  // And always from then on.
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

// Somebody alive who can fight: also a summoner that shoots.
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

// Whether anybody has it whom the actions are about.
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
  float HealthLevel = 0;  // At most this share of the full health.
  Selector SelectEntity = Target;
  bool Check(SkillContext& context) const;
};

// Draws a number each time it is asked, unless it is certain.
struct ConditionRandomChance {
  float Chance = 0;
  bool Certain = false;
  bool Check(SkillContext& context) const;
};

struct ConditionPlayerInRange {
  RelativeSides Side = RelativeSides::Same;
  float Range = 0;
  bool Check(SkillContext& context) const;
};

// The event's target, or with Any the nearest opponent ahead, is nearer than the unit's own range and ExtraRange.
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

// A timed ability picks a time (Undecided), waits for it (Waiting) and acts at another (Triggering). Units ask this all
// the time.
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

// The unit itself passes the filter. No filter lets everybody pass.
struct ConditionUseFilter {
  Skills::Filter Filter;
  bool Check(SkillContext& context) const;
};

}  // namespace App::Battle::Skills
