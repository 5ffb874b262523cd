/*
 * Turns the game database and the rules for one kind of battle into the flat set of parameters
 * that the simulation reads. Create copies the plain numbers and switches into a new object,
 * converts some of the times to milliseconds and fills the table behind GetTypeAdvantage. The
 * remaining presets stay shared with the caller's settings, through pointers to const data.
 */
#include "battle/sim/battle_params.h"

#include "battle/sim/arithmetic.h"
#include "data/battle_rules.h"
#include "data/data.h"
#include "data/globals.h"

namespace App::Battle {

namespace {

BattleTimeLimits CreateTimeLimits(const Db::TimePhases& phases) {
  return {.Enabled = phases.Enabled,
          .MatchDuration = ToMilliseconds(phases.MatchDuration),
          .BoostStartMs = ToMilliseconds(phases.BoostStart),
          .BoostDurationMs = ToMilliseconds(phases.BoostDuration),
          .BoostCoef = phases.BoostCoef,
          .CrownHealthRatios = phases.Crowns};
}

}  // namespace

// `settings` must contain an EnergyPreset, TimePhases and BattleEggs, because they are
// dereferenced without a check. The two lightning durations aren't set here and keep their
// defaults from the header.
std::shared_ptr<GlobalBattleParams> GlobalBattleParams::Create(const Db::Data& data, const Db::CustomSettings& settings,
                                                               bool halfHealthStun) {
  const Db::Globals& globals = data.Globals;
  auto params = std::make_shared<GlobalBattleParams>();
  params->SlowFactor = globals.SlowFactor;
  params->HasteFactor = globals.HasteFactor;
  params->BerserkFactor = globals.BerserkFactor;
  params->PoisonTickMs = globals.PoisonTickMs;
  params->PoisonHealthPercent = globals.PoisonHealthPercent;
  params->KnockbackDurationPerDistance = float(globals.KnockbackDurationPerDistance);
  params->KnockbackBaseDuration = float(globals.KnockbackBaseDuration);
  params->KnockbackImmunityPeriod = globals.KnockbackImmunityPeriod;
  params->FeatherWeightCoef = globals.FeatherWeightCoef;
  params->BaseAISlowdown = globals.BaseAISlowdown;
  params->AuraTickMs = globals.AuraTickMs;
  params->PvpEnrageTimer = globals.PvpEnrageTimer;
  // With energy steps, the battle starts with the preset's initial maximum, and the global maximum
  // is ignored.
  params->EnergyMax =
      float(settings.EnergyPreset->EnergyStepsEnabled ? settings.EnergyPreset->EnergyStepsInitialMaxEnergy
                                                      : globals.EnergyMax);
  params->EnergyRechargeSpeedMs = globals.EnergyRechargeSpeedMs;
  params->InitialEnergyAmount = float(globals.InitialEnergyAmount);
  params->MeteorPowerCoef = globals.MeteorPowerCoef;
  params->MeteorInitialRateCoef = globals.MeteorInitialRateCoef;
  params->MeteorMaxRateCoef = globals.MeteorMaxRateCoef;
  // These three times are multiplied by 1000 to get milliseconds: 60 becomes 60000.
  params->MeteorMaxRateTime = globals.MeteorTimeUntilMaxRate * 1000.0F;
  params->MeteorFrequency = globals.MeteorFrequency * 1000;
  params->SpeedUpBeginTime = globals.SpeedUpBeginTime * 1000;
  // Divided by 1000, not multiplied like the times above: a value of 50 is stored as 0.05.
  params->SpeedUpCoef = globals.SpeedUpCoef / 1000.0F;
  params->SpeedUpMaxCoef = globals.SpeedUpMaxCoef;
  params->EnragedBonusDamageCoef = globals.EnragedBonusDamageCoef;
  params->FrozenExtraDamageCoef = globals.FrozenExtraDamageCoef;
  params->FrozenTickMs = globals.FrozenTickMs;
  params->FrozenHealthPercent = globals.FrozenHealthPercent;
  params->HurricaneTier2DazeDurationMs = globals.HurricaneTier2DazeDurationMs;
  params->HurricaneDurationMs = globals.HurricaneDurationMs;
  params->HurricaneSpeed = globals.HurricaneSpeed;
  params->HalfHealthStunEnabled = halfHealthStun;
  params->SpellDamageOnPlayers = globals.SpellDamageOnPlayers;
  params->DecayPercent = globals.DecayPercent;
  params->DecayTickMs = ToMilliseconds(globals.DecayTick);
  params->FearMovementCoef = globals.FearMovementCoef;
  params->PerfectTargetting = globals.PerfectTargetting;
  params->UseStunAnimationForDazed = globals.UseStunAnimationForDazed;
  params->TimeLimits = CreateTimeLimits(*settings.TimePhases);
  params->RandomDecks = data.RandomDecks.Enabled;
  params->BattleEggs = settings.BattleEggs->Enabled;

  // Every pair starts at the neutral factor 1. This has to come before the calls below, which
  // overwrite only six of the 25 entries. A fighter that attacks a fighter, for example, keeps the
  // 1.
  for (auto& factors : params->typeAdvantages) factors.fill(1);
  // Sets one direction only. The factor for a fighter attacking a ranger says nothing about a
  // ranger attacking a fighter, which needs its own call.
  auto setAdvantage = [&](UnitTypes attacker, UnitTypes target, float factor) {
    params->typeAdvantages[size_t(attacker)][size_t(target)] = factor;
  };
  using enum UnitTypes;
  setAdvantage(Fighter, Ranger, globals.FighterOnRangerCoef);
  setAdvantage(Fighter, Tank, globals.FighterOnTankCoef);
  setAdvantage(Ranger, Fighter, globals.RangerOnFighterCoef);
  setAdvantage(Ranger, Tank, globals.RangerOnTankCoef);
  setAdvantage(Tank, Fighter, globals.TankOnFighterCoef);
  setAdvantage(Tank, Ranger, globals.TankOnRangerCoef);

  // These objects aren't copied, so they must not be changed elsewhere while the battle is using
  // them.
  params->EnergyPreset = settings.EnergyPreset;
  params->SummonerDefense = settings.SummonerDefense;
  params->AntiSnowball = settings.AntiSnowball;
  params->DamageCounter = settings.DamageCounter;
  params->HunterCounter = settings.HunterCounter;
  return params;
}

}  // namespace App::Battle
