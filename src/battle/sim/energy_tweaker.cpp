#include "battle/sim/energy_tweaker.h"

#include "battle/sim/arithmetic.h"
#include "battle/sim/battle_logic.h"
#include "data/battle_rules.h"
#include "data/custom_settings.h"

namespace App::Battle {

void EnergyTweaker::Run(const Lib::ECS::RunContext& context, const Lib::ECS::EntitySet& selected) {
  bool areBothAlive = Lookup.Health.Has(Lookup.Logic->PlayerId) && Lookup.Health.Has(Lookup.Logic->EnemyId);
  if (!areBothAlive) return;
  const Db::EnergyPreset& preset = *Lookup.GlobalParams->EnergyPreset;
  size_t index = 0;
  for (int summoner : selected) {
    EnergyState& energy = energies.at(index++);
    if (preset.CooldownOverdriveCoef > 0) UpdateOverdrive(summoner, energy);
    if (preset.NonLinearEnabled && !preset.NonLinearEnergies.empty()) MonitorNonlinearity(summoner, energy);
    if (preset.EnergyStepsEnabled) MonitorEnergySteps(summoner, energy, context.TotalTime);
  }
}

// Makes a summoner's cards recharge faster while its energy is full.
void EnergyTweaker::UpdateOverdrive(int summoner, EnergyState& energy) {
  bool isFull = Lookup.Charging.IsFull(Lookup.Charging[summoner]);
  if (energy.isOverdriveOn == isFull) return;
  energy.isOverdriveOn = isFull;
  if (energy.isOverdriveOn) OverdriveOn(summoner);
  else OverdriveOff(summoner);
  float factor = Lookup.GlobalParams->EnergyPreset->CooldownOverdriveCoef;
  for (int card : Lookup.Logic->Players.at(summoner).UnitIds) {
    float& bonus = Lookup.Charging[card].AccelerateBonus;
    bonus = energy.isOverdriveOn ? bonus * factor : bonus / factor;
  }
}

// Sets the recharge speed of the summoner's energy, which depends on how much energy the summoner has.
void EnergyTweaker::MonitorNonlinearity(int summoner, EnergyState& energy) {
  const auto& stages = Lookup.GlobalParams->EnergyPreset->NonLinearEnergies;
  Components::Charging& charge = Lookup.Charging[summoner];
  float chargedShare = charge.CurrentCharge / float(charge.MaxCharge);
  // Despite its name, BelowEnergyPercent is a fraction from 0 to 1.
  auto isWithinLimit = [&](size_t index) { return chargedShare <= stages[index].BelowEnergyPercent; };
  size_t stage = 0;  // The first stage whose limit isn't exceeded, or the last stage.
  while (stage + 1 < stages.size() && !isWithinLimit(stage)) stage++;
  // `energy.stage` is already 0 at the start of the battle. So until the summoner reaches another stage, its energy
  // recharges at the normal speed, not at the first stage's.
  if (energy.stage == int(stage)) return;
  charge.ChargeSpeedMs = stages[stage].EnergyRechargeSpeedMs;
  energy.stage = int(stage);
  NonLinearEnergyStageChanged(summoner, energy.stage);
}

void EnergyTweaker::MonitorEnergySteps(int summoner, EnergyState& energy, int time) {
  const auto& steps = Lookup.GlobalParams->EnergyPreset->EnergySteps;
  auto hasBegun = [time](const auto& step) { return int64_t{step.ElapsedTime} * 1000 < time; };
  int currentStep = int(steps.size()) - 1;
  while (currentStep >= 0 && !hasBegun(steps[size_t(currentStep)])) currentStep--;  // -1 before the first step.
  if (energy.step == currentStep) return;
  energy.step = currentStep;
  int maxEnergy = currentStep < 0 ? Truncate(Lookup.GlobalParams->EnergyMax) : steps[size_t(currentStep)].MaxEnergy;
  Lookup.Charging.SetMaxCharge(summoner, maxEnergy);
  MaxEnergyChanged(currentStep, summoner);
}

}  // namespace App::Battle
