/*
 * Sets up the battle's processors and services in two stages. While the members are being
 * constructed, ConnectServices fills the shared lookup through which they find each other. Once
 * they all exist, ScheduleProcessors hands processors to the scheduler in the order in which they
 * run, each with a tag that decides whether it keeps running after the battle is decided. Energy,
 * the controllers and Cards are left to BattleLogic::InitEntities, so they come after the ones
 * added here.
 */
#include "battle/sim/battle_rules.h"

namespace App::Battle {

using namespace Processors;

BattleLogic::Rules::Rules(BattleLogic& logic, BattleHost& host)
    : lookup(ConnectServices(logic)),
      Factory(lookup, Scheduler, host.Visuals),
      PoisonDamage(lookup, UnitStatuses::Poison, lookup.GlobalParams->PoisonHealthPercent),
      FrostDamage(lookup, UnitStatuses::Frozen, lookup.GlobalParams->FrozenHealthPercent, 1),
      DecayDamage(lookup, UnitStatuses::Decay, lookup.GlobalParams->DecayPercent),
      Recording(lookup, Events, logic.BattleMode) {
  ScheduleProcessors();
  if (host.Skills) host.Skills->AddEffectScripts(logic, Effects);
}

// Stores pointers to all services in the lookup. Runs before the services are created, because their constructors read
// the lookup.
ComponentLookup& BattleLogic::Rules::ConnectServices(BattleLogic& logic) {
  ComponentLookup& battleLookup = logic.Lookup;
  battleLookup.Logic = &logic;
  // Has to be set first: the factors below are read through this pointer, and so are the
  // percentages for the three damage processors.
  battleLookup.GlobalParams = logic.Config.GlobalParams;
  battleLookup.StatusSlow.Factor = battleLookup.GlobalParams->SlowFactor;
  battleLookup.StatusBerserk.Factor = battleLookup.GlobalParams->BerserkFactor;
  battleLookup.StatusHaste.Factor = battleLookup.GlobalParams->HasteFactor;
  // From here on, only addresses are taken. Nothing may be called through these pointers until the
  // members have been constructed.
  battleLookup.SkillLogic = &Skills;
  battleLookup.StatusManager = &StatusManager;
  battleLookup.DamageApplicator = &DamageApplicator;
  battleLookup.HealApplicator = &HealApplicator;
  battleLookup.HitCalculator = &HitCalculator;
  battleLookup.Factory = &Factory;
  battleLookup.DeathRecorder = &DeathRecorder;
  battleLookup.TargetingTracker = &TargetingTracker;
  battleLookup.TargetMemory = &TargetMemory;
  battleLookup.Movement = &Moving;
  battleLookup.EffectForwarder = &Effects;
  battleLookup.Cards = &Cards;
  LinkTimedStatusesWithTime(battleLookup);
  return battleLookup;
}

void BattleLogic::Rules::ScheduleProcessors() {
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
  // The scheduler is given a reference, so TimedStatuses has to own the processors. Thanks to
  // unique_ptr, they stay at the same address when the vector grows.
  for (UnitStatuses status : {Slow, Fear, Berserk, Enraged, Dazed, Haste, Invulnerable, Unstoppable, Poison,
                              PoisonImmunity, Chicken, Zombie, MindControl, Frozen, Decay}) {
    TimedStatuses.push_back(std::make_unique<DurationStatusEffectProcessor>(lookup, status));
    add(*TimedStatuses.back(), WhileUndecided);
  }
  // Unlike Moving, this stays scheduled after the battle is decided.
  add(Knockback, Always);
  const GlobalBattleParams& params = *lookup.GlobalParams;
  // The intervals are passed by value, so changing them in the parameters later doesn't affect the
  // schedule.
  add(PoisonDamage, WhileUndecided, params.PoisonTickMs);
  add(FrostDamage, WhileUndecided, params.FrozenTickMs);
  add(DecayDamage, WhileUndecided, params.DecayTickMs);
  add(TimePhases, WhileUndecided);
  add(Auras, WhileUndecided, params.AuraTickMs);
}

}  // namespace App::Battle
