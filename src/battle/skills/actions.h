#pragma once

#include <memory>
#include <string>

#include "battle/skills/conditions.h"

// Perk actions. Most of them affect the effect targets, which were chosen by a previous action from targets.h. In the
// comments below, "the unit itself" is the source of the event.
namespace App::Battle::Skills {

// --- Values for calculations ---

using ValueGetter = int (*)(const SkillContext&);
inline int Value(const SkillContext& context) { return context.Value; }
inline int Value2(const SkillContext& context) { return context.Value2; }
int SourceAttack(const SkillContext& context);
int SourceMaxHealth(const SkillContext& context);
int TargetHealth(const SkillContext& context);
int TargetMaxHealth(const SkillContext& context);  // The target can also be a summoner.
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

// --- Control flow ---

// Cancels the action that raised the event, such as an attack.
struct SkillInterrupt {
  void Execute(SkillContext& context) const { context.Interrupting = true; }
};

// Documents a step of a perk for readers of the code. Does nothing in a battle.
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

// Makes the unit itself target the effect target.
struct SkillSetEntityTarget {
  void Execute(SkillContext& context) const;
};

// Runs the steps once for each effect target, with that entity as the event's target.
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

int RandomBelow(SkillContext& context, int range);
template <class Action>
struct Branch {
  int Weight;
  Action Sub;
};
template <class Action>
Branch(int, Action) -> Branch<Action>;
// Runs a random branch. A branch's probability is proportional to its weight.
template <class... Branches>
struct SkillRandomBranch {
  std::tuple<Branches...> branches;
  explicit SkillRandomBranch(Branches... branches) : branches(std::move(branches)...) {}
  void Execute(SkillContext& context) const {
    std::apply(
        [&](const Branches&... branch) {
          int remainingWeight = RandomBelow(context, (branch.Weight + ...));
          auto tryBranch = [&](const auto& candidate) {
            if (remainingWeight < 0) return;  // Another branch has already been chosen.
            remainingWeight -= candidate.Weight;
            if (remainingWeight < 0) candidate.Sub.Execute(context);
          };
          (tryBranch(branch), ...);
        },
        branches);
  }
};

// --- Schedule and counter ---

struct SkillScheduleReady {
  int MinTime = 0;  // Milliseconds from now.
  int MaxTime = 0;
  void Execute(SkillContext& context) const;
};

// Schedules the perk for the moment when an attack started now would hit.
struct SkillScheduleTrigger {
  void Execute(SkillContext& context) const;
};

struct SkillClearSchedule {
  void Execute(SkillContext& context) const;
};

struct SkillCounterReset {
  void Execute(SkillContext& context) const;
};

// --- Visuals ---

struct SkillPlayCastEffect {
  std::string effectName;
  void Execute(SkillContext& context) const;
};

// Plays the attack animation of the unit itself, not of the effect targets.
struct SkillPlayAttackAnimation {
  void Execute(SkillContext& context) const;
};

// Immediately shows entities at their new position after an action has moved them.
struct SkillUpdateVisualPos {
  void Execute(SkillContext& context) const;
};

// Adds the perk's button to the unit itself, not to the effect targets.
struct SkillInitPerkButton {
  std::string IconName;
  void Execute(SkillContext& context) const;
};

struct SkillRemovePerkButton {
  void Execute(SkillContext& context) const;
};

// --- Health and statuses ---

// Deals damage without an attacker, so it triggers neither the attack perks of the unit itself nor perks that retaliate
// against the attacker.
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

struct SkillAddAura {  // Gives the aura to the unit itself.
  AuraTypes auraType = AuraTypes::None;
  float range = 0;
  float power = 0;
  UnitStatuses status = UnitStatuses::None;
  void Execute(SkillContext& context) const;
};

// --- Speed and cooldowns ---

struct SkillAddAttackSpeed {
  float coef = 0;
  void Execute(SkillContext& context) const;
};

// Reverses SkillAddAttackSpeed. The perk's counter is the number of times that action was applied.
struct SkillRemoveAttackSpeed {
  float coef = 0;
  void Execute(SkillContext& context) const;
};

// Prevents the unit itself from attacking for `Duration` plus `Scale` times the length of one of its attacks. The unit
// may start walking earlier, unless CooldownSameAsIdle is set.
struct SkillAddAttackCooldownToSource {
  float Scale = 1;
  int Duration = 0;
  bool CooldownOnly = true;  // If true, the length of an attack excludes the time before the hit.
  bool CooldownSameAsIdle = false;
  UnitStatuses status = UnitStatuses::None;
  void Execute(SkillContext& context) const;
};

// Changes the energy of the effect target's original summoner, even if the target is under mind control.
struct SkillEnergyChange {
  float energyDelta = 0;
  void Execute(SkillContext& context) const;
};

// --- Positions ---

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

// Moves the effect targets to a position in front of the unit itself. Targets that can't leave the battlefield stay
// between the summoners.
struct SkillMoveSkillTargets {
  float Ahead = 0;
  void Execute(SkillContext& context) const;
};

// --- Projectiles ---

struct SkillMultiShot {
  int Shots = 0;  // The number of projectiles, including the regular one.
  float BonusRange = 0;
  void Execute(SkillContext& context) const;
};

// Redirects the projectile to the event's target.
struct SkillBounceShot {
  void Execute(SkillContext& context) const;
};

struct SkillProjectileBlockerCheck {
  void Execute(SkillContext& context) const;
};

// --- New entities ---

// Starts an effect on each effect target. Does nothing if `stats` is null.
void RunEffect(SkillContext& context, const std::shared_ptr<EffectStats>& stats);
template <class Factory>
struct SkillRunEffect {
  Factory EffectFactory;  // Returns the effect's stats for this unit, or null.
  void Execute(SkillContext& context) const { RunEffect(context, EffectFactory(context)); }
};
template <class Factory>
SkillRunEffect(Factory) -> SkillRunEffect<Factory>;

struct SkillSpawnUnit {
  std::string UnitId;  // One of the unit's SummonableUnits.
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
  std::string unitId;   // One of the unit's SummonableUnits.
  int rarityBonus = 0;  // A target's rarity can be up to this many ranks above that of the unit itself.
  bool flipSides = false;
  void Execute(SkillContext& context) const;
};

struct SkillRessurectUnit {
  int Amount = 1;
  float HpRatio = 1;
  void Execute(SkillContext& context) const;
};

}  // namespace App::Battle::Skills
