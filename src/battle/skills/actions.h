#pragma once

#include <memory>
#include <string>

#include "battle/skills/conditions.h"

// What a perk does. Where nothing else is said it does it to the effect's targets, whom a selector chose before.
namespace App::Battle::Skills {

// --- The numbers that perks reckon with ---

using ValueGetter = int (*)(const SkillContext&);
inline int Value(const SkillContext& context) { return context.Value; }
inline int Value2(const SkillContext& context) { return context.Value2; }
int SourceAttack(const SkillContext& context);
int SourceMaxHealth(const SkillContext& context);
int TargetHealth(const SkillContext& context);
int TargetMaxHealth(const SkillContext& context);  // Also of a summoner.
int EffectTargetHealth(const SkillContext& context);
int EffectTargetMaxHealth(const SkillContext& context);

struct SkillActionCopyValue {
  ValueGetter From = Value;
  int SkillContext::*To = &SkillContext::Value;
  void Execute(SkillContext& context) const { context.*To = From(context); }
};

struct SkillActionScaleValue {
  float Ratio = 1;
  ValueGetter From = Value;
  int SkillContext::*To = &SkillContext::Value;
  void Execute(SkillContext& context) const;
};

// --- The course of the perk itself ---

// What raised the event shall not happen.
struct SkillInterrupt {
  void Execute(SkillContext& context) const { context.Interrupting = true; }
};

// Says in a recipe what its steps have led to. The battle hears nothing of it.
struct SkillLog {
  const char* message;
  void Execute(SkillContext&) const {}
};

struct SkillClearTargets {
  void Execute(SkillContext& context) const;
};

struct SkillRemoveSourceFromTargets {
  void Execute(SkillContext& context) const;
};

// The unit goes for the effect's target from now on.
struct SkillSetEntityTarget {
  void Execute(SkillContext& context) const;
};

// Each of the effect's targets in turn becomes the event's target for these steps.
template <class... Actions>
struct SkillForEachAsTarget {
  Steps<Actions...> Sub;
  void Execute(SkillContext& context) const {
    int target = context.Target;
    ForEachTarget(context, [&](int entity) {
      context.Target = entity;
      Sub.Execute(context);
    });
    context.Target = target;
  }
};
template <class... Actions>
SkillForEachAsTarget(Steps<Actions...>) -> SkillForEachAsTarget<Actions...>;

// One of several things, by chance: the greater its weight, the likelier.
int RandomBelow(SkillContext& context, int range);
template <class Action>
struct Branch {
  int Weight;
  Action Sub;
};
template <class Action>
Branch(int, Action) -> Branch<Action>;
template <class... Branches>
struct SkillRandomBranch {
  std::tuple<Branches...> branches;
  explicit SkillRandomBranch(Branches... branches) : branches(std::move(branches)...) {}
  void Execute(SkillContext& context) const {
    std::apply(
        [&](const Branches&... branch) {
          int drawn = RandomBelow(context, (branch.Weight + ...));
          // Only the branch that the number falls into runs: behind it, it is below 0.
          ((drawn >= 0 && (drawn -= branch.Weight) < 0 ? branch.Sub.Execute(context) : void()), ...);
        },
        branches);
  }
};

// --- The perk's schedule and counter ---

struct SkillScheduleReady {
  int MinTime = 0;  // From now on, in milliseconds.
  int MaxTime = 0;
  void Execute(SkillContext& context) const;
};

// At the moment at which a blow would land that starts now.
struct SkillScheduleTrigger {
  void Execute(SkillContext& context) const;
};

struct SkillClearSchedule {
  void Execute(SkillContext& context) const;
};

struct SkillCounterReset {
  void Execute(SkillContext& context) const;
};

// --- What there is to see ---

struct SkillPlayCastEffect {
  std::string effectName;
  void Execute(SkillContext& context) const;
};

struct SkillPlayAttackAnimation {
  void Execute(SkillContext& context) const;
};

// Whoever was put somewhere else stands there at once.
struct SkillUpdateVisualPos {
  void Execute(SkillContext& context) const;
};

struct SkillInitPerkButton {
  std::string IconName;
  void Execute(SkillContext& context) const;
};

struct SkillRemovePerkButton {
  void Execute(SkillContext& context) const;
};

// --- Health and statuses ---

// Nobody's damage: it sets off no perk of the unit that does it, and no revenge.
struct SkillActionDamage {
  ValueGetter Amount = Value;
  bool ignoreSkills = false;
  void Execute(SkillContext& context) const;
};

struct SkillActionHeal {
  ValueGetter Amount = Value;
  void Execute(SkillContext& context) const;
};

struct SkillApplyStatus {
  UnitStatuses status = UnitStatuses::None;
  int duration = 0;
  float param = 0;
  void Execute(SkillContext& context) const;
};

struct SkillRemoveStatus {
  UnitStatuses Status = UnitStatuses::None;
  void Execute(SkillContext& context) const;
};

struct SkillDisable {
  int Duration = 0;
  void Execute(SkillContext& context) const;
};

struct SkillAddAura {  // To the unit itself.
  AuraTypes auraType = AuraTypes::None;
  float range = 0;
  float power = 0;
  UnitStatuses status = UnitStatuses::None;
  void Execute(SkillContext& context) const;
};

// --- Speed and rest ---

struct SkillAddAttackSpeed {
  float coef = 0;
  void Execute(SkillContext& context) const;
};

// As much as the perk's counter says that was added.
struct SkillRemoveAttackSpeed {
  float coef = 0;
  void Execute(SkillContext& context) const;
};

// The unit itself rests for Duration and Scale times as long as an attack of its takes. While it rests it can still
// walk, unless CooldownSameAsIdle.
struct SkillAddAttackCooldownToSource {
  float Scale = 1;
  int Duration = 0;
  bool CooldownOnly = true;  // Without the time that the blow itself takes.
  bool CooldownSameAsIdle = false;
  UnitStatuses status = UnitStatuses::None;
  void Execute(SkillContext& context) const;
};

struct SkillEnergyChange {  // Of the summoner whom the unit really belongs to.
  float energyDelta = 0;
  void Execute(SkillContext& context) const;
};

// --- Places ---

struct SkillMove {
  void Execute(SkillContext& context) const;
};

struct SkillStop {
  void Execute(SkillContext& context) const;
};

struct SkillKnockback {
  float distance = 0;
  void Execute(SkillContext& context) const;
};

// To the spot so far in front of the unit itself, but not past a summoner.
struct SkillMoveSkillTargets {
  float Ahead = 0;
  void Execute(SkillContext& context) const;
};

// --- Shots ---

struct SkillMultiShot {
  int Shots = 0;  // With the one that it fires anyway.
  float BonusRange = 0;
  void Execute(SkillContext& context) const;
};

// The shot flies on to the event's target.
struct SkillBounceShot {
  void Execute(SkillContext& context) const;
};

struct SkillProjectileBlockerCheck {
  void Execute(SkillContext& context) const;
};

// --- New entities ---

void RunEffect(SkillContext& context, const std::shared_ptr<EffectStats>& stats);  // On each target; none does nothing.
template <class Factory>
struct SkillRunEffect {
  Factory EffectFactory;  // Makes the effect's stats for this unit.
  void Execute(SkillContext& context) const { RunEffect(context, EffectFactory(context)); }
};
template <class Factory>
SkillRunEffect(Factory) -> SkillRunEffect<Factory>;

struct SkillSpawnUnit {
  std::string UnitId;  // One of those that the unit can summon.
  float PositionOffset = 0;
  int Count = 1;
  Selector SelectEntity = Source;
  void Execute(SkillContext& context) const;
};

struct SkillCreateClones {
  int Clones = 0;
  float PositionOffset = 0;
  void Execute(SkillContext& context) const;
};

struct SkillTransformUnit {
  std::string unitId;   // One of those that the unit can summon.
  int rarityBonus = 0;  // It works on units that are at most so much rarer than the unit itself.
  bool flipSides = false;
  void Execute(SkillContext& context) const;
};

struct SkillRessurectUnit {
  int Amount = 1;
  float HpRatio = 1;
  void Execute(SkillContext& context) const;
};

}  // namespace App::Battle::Skills
