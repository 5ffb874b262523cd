#pragma once

#include <string>

#include "battle/skills/conditions.h"

// The actions that choose a perk's targets. Most of them set the context's EffectTarget or EffectTargets, which are
// then affected by subsequent actions. Those under "The event's target" set Target instead, for example the unit that
// will be attacked.
namespace App::Battle::Skills {

struct SkillTargetNormal {
  void Execute(SkillContext& context) const { context.EffectTarget = context.Target; }
};

struct SkillTargetSelf {
  void Execute(SkillContext& context) const { context.EffectTarget = context.Source; }
};

// Selects the unit's current target, if it has one.
struct SkillTargetEntityTarget {
  void Execute(SkillContext& context) const;
};

struct SkillTargetEnemyPlayer {
  void Execute(SkillContext& context) const;
};

struct SkillTargetFirstFriendly {
  void Execute(SkillContext& context) const;
};

// Selects a target that suits the spell: the foremost ally for healing, the caster for rage, and the foremost opponent
// for all other spells.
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
  int Count = 0;  // If positive, keeps only this many entities: those closest to their own summoner.
  void Execute(SkillContext& context) const;
};

// Selects random entities in the area.
struct SkillTargetRandomAoE {
  SkillTargetAoE Area;
  int RandomCount = 1;
  void Execute(SkillContext& context) const;
};

// Selects a random entity in the area, or that entity and those around it.
struct SkillTargetLocalizedRandomAoE {
  SkillTargetAoE Area;
  // If positive, also selects entities around the chosen one. Their distance is limited by Area.Range, not by this
  // value.
  float EffectRange = 0;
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

// Selects the next opponent ahead, if it is within the unit's range.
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
