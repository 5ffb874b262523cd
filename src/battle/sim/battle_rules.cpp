#include "battle/sim/battle_rules.h"

namespace App::Battle {

using namespace Processors;

BattleLogic::Rules::Rules(BattleLogic& logic, BattleHost& host)
    : lookup(Direct(logic)),
      Factory(lookup, Scheduler, *host.Visuals),
      Poison(lookup, UnitStatuses::Poison, lookup.GlobalParams->PoisonHealthPercent),
      Frost(lookup, UnitStatuses::Frozen, lookup.GlobalParams->FrozenHealthPercent, 1),
      Decay(lookup, UnitStatuses::Decay, lookup.GlobalParams->DecayPercent),
      Recording(lookup, Events, logic.BattleMode) {
  Schedule();
  if (host.Skills) host.Skills->AddEffectScripts(logic, Effects);
}

// Fills the directory before anybody who reads it is made.
ComponentLookup& BattleLogic::Rules::Direct(BattleLogic& logic) {
  ComponentLookup& directory = logic.Lookup;
  directory.Logic = &logic;
  directory.GlobalParams = logic.Config.GlobalParams;
  directory.StatusSlow.Factor = directory.GlobalParams->SlowFactor;
  directory.StatusBerserk.Factor = directory.GlobalParams->BerserkFactor;
  directory.StatusHaste.Factor = directory.GlobalParams->HasteFactor;
  directory.SkillLogic = &Skills;
  directory.StatusManager = &StatusManager;
  directory.DamageApplicator = &DamageApplicator;
  directory.HealApplicator = &HealApplicator;
  directory.HitCalculator = &HitCalculator;
  directory.Factory = &Factory;
  directory.DeathRecorder = &DeathRecorder;
  directory.TargetingTracker = &TargetingTracker;
  directory.TargetMemory = &TargetMemory;
  directory.Movement = &Moving;
  directory.EffectForwarder = &Effects;
  directory.Cards = &Cards;
  LinkTimedStatusesWithTime(directory);
  return directory;
}

void BattleLogic::Rules::Schedule() {
  auto add = [this](Lib::ECS::BaseProcessor& processor, Tags tag, int fixedTimeStep = 0) {
    Scheduler.AddProcessor(processor, fixedTimeStep, tag);
  };
  add(Cooldown, Always);
  add(Idling, Always);
  add(Charging, Always);
  add(Stunned, Always);
  add(TargetMemory, Always);
  add(Decision, WhileUndecided);
  add(Moving, WhileUndecided);
  add(Attacking, WhileUndecided);
  add(Effects, WhileUndecided);
  add(VisualPosition, WhileUndecided);
  add(Projectiles, WhileUndecided);
  add(Animation, Always);
  using enum UnitStatuses;
  for (UnitStatuses status : {Slow, Fear, Berserk, Enraged, Dazed, Haste, Invulnerable, Unstoppable, UnitStatuses::Poison,
                              PoisonImmunity, Chicken, Zombie, MindControl, Frozen, UnitStatuses::Decay}) {
    TimedStatuses.push_back(std::make_unique<DurationStatusEffectProcessor>(lookup, status));
    add(*TimedStatuses.back(), WhileUndecided);
  }
  add(Knockback, Always);
  const GlobalBattleParams& params = *lookup.GlobalParams;
  add(Poison, WhileUndecided, params.PoisonTickMs);
  add(Frost, WhileUndecided, params.FrozenTickMs);
  add(Decay, WhileUndecided, params.DecayTickMs);
  add(TimePhases, WhileUndecided);
  add(Auras, WhileUndecided, params.AuraTickMs);
}

}  // namespace App::Battle
