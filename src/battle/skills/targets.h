#pragma once

#include <string>

#include "battle/skills/conditions.h"

// Whom a perk is about. Most of these choose the effect's target, one or several, for the actions behind them. Those
// that say so choose the event's target: whom the unit itself goes for.
namespace App::Battle::Skills {

struct SkillTargetNormal {
  void Execute(SkillContext& context) const { context.EffectTarget = context.Target; }
};

struct SkillTargetSelf {
  void Execute(SkillContext& context) const { context.EffectTarget = context.Source; }
};

// Whom the unit is attacking, if it is.
struct SkillTargetEntityTarget {
  void Execute(SkillContext& context) const;
};

struct SkillTargetEnemyPlayer {
  void Execute(SkillContext& context) const;
};

struct SkillTargetFirstFriendly {
  void Execute(SkillContext& context) const;
};

// Healing goes to the caster's foremost friend, rage to the caster, everything else to the foremost opponent.
struct SkillTargetSpell {
  std::string SpellId;
  void Execute(SkillContext& context) const;
};

struct SkillTargetNearest {
  Filter CustomFilter;
  void Execute(SkillContext& context) const;
};

struct SkillTargetAoE {
  float Range = 0;
  RelativeSides Side = RelativeSides::Opposite;
  Skills::Filter Filter;
  bool IgnoreSource = false;
  bool AddSourceRange = false;
  bool CenterAroundTarget = false;
  int Count = 0;  // From 1 on: no more than these, who stand deepest in the searched side's land.
  void Execute(SkillContext& context) const;
};

// Some of those in the area, by chance.
struct SkillTargetRandomAoE {
  SkillTargetAoE Area;
  int RandomCount = 1;
  void Execute(SkillContext& context) const;
};

// One of those in the area, by chance, and with a splash all who stand around that one.
struct SkillTargetLocalizedRandomAoE {
  SkillTargetAoE Area;
  float EffectRange = 0;  // Above 0 there is a splash. It reaches as far as the area does.
  void Execute(SkillContext& context) const;
};

// --- The event's target ---

struct TargetEnemyPlayer {
  void Execute(SkillContext& context) const;
};

struct TargetNearest {
  Filter CustomFilter;
  float MinimumRange = 0;
  void Execute(SkillContext& context) const;
};

// The next one behind, as far as the unit itself can reach.
struct TargetNextInRange {
  void Execute(SkillContext& context) const;
};

struct SkillTargetFurthest {
  Filter CustomFilter;
  float ExtraRange = 0;
  void Execute(SkillContext& context) const;
};

struct TargetRandomInRange {
  Filter CustomFilter;
  float BonusRange = 0;
  bool FrontOnly = false;
  void Execute(SkillContext& context) const;
};

}  // namespace App::Battle::Skills
