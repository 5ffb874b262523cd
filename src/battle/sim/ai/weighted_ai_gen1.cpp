#include "battle/sim/ai/weighted_ai_gen1.h"

#include <algorithm>

#include "battle/sim/battle_logic.h"

namespace App::Battle::AISM {

WeightedAIGen1::WeightedAIGen1(ComponentLookup& lookup, int summoner)
    : WeightedAI(lookup, summoner), rng(lookup.Logic->Rng.CreateNewFromSameSeed()) {
  AnalyzeHand();
}

void WeightedAIGen1::AnalyzeHand() {
  units = AnalyzeTeam(Lookup.GlobalParams->RandomDecks ? battleModel.Hand().Visible() : battleModel.UnitButtons());
  for (const auto& unit : units) unit->WeightModifier = unit->Stats->AIWeightModifier;
}

void WeightedAIGen1::Update(const Lib::ECS::RunContext& context) {
  timeElapsed = context.TotalTime;
  if (preparedUnit) {
    if (timeElapsed < waitUntilTimeElapsed) return;
    bool wasPlayed = TryPlay(*preparedUnit);
    // Spells and placeable units stay prepared, so they are played again after the delay if they are available then.
    if (wasPlayed && preparedUnit->SpellAnalyser) return FreezeAI();
    if (Lookup.GlobalParams->RandomDecks) {
      ReplaceInHand(*preparedUnit, wasPlayed);
      AnalyzeHand();
    }
  }
  preparedUnit = ChooseCard();
  if (preparedUnit) FreezeAI();
}

// Determines how long the AI waits before it plays the prepared card. The stronger its team, the shorter the delay.
void WeightedAIGen1::FreezeAI() {
  constexpr int openingTime = 5000, openingDelay = 50;
  if (timeElapsed <= openingTime) {
    waitUntilTimeElapsed = timeElapsed + openingDelay;
    return;
  }
  int slowdown = Lookup.GlobalParams->BaseAISlowdown;
  int maxDelay = slowdown - Lookup.Character[summoner]->PvpTier * (slowdown / CharacterStats::MaxPvpTier);
  waitUntilTimeElapsed = timeElapsed + rng.Next(std::max(maxDelay, 0));
}

float WeightedAIGen1::ScoreUnitValue(AIUnit& unit) {
  const Components::Charging& charge = Lookup.Charging[unit.Button->Entity];
  if (charge.MaxCharge == 0) return 0;
  float scarcity = GetScarcity(unit);
  if (unit.Stats->UnitType == UnitTypes::Tank && unit.LivingCount == 0) scarcity *= 2;
  float value = charge.CurrentCharge / float(charge.MaxCharge) * (scarcity * unit.WeightModifier);
  constexpr float wholeLane = 30;
  // AdjustSpellWeight and AdjustPlacementWeight return a multiple of `value`, so these lines square it.
  if (unit.Stats->EffectOnly) value *= AdjustSpellWeight(unit, value, /*center*/ 0, wholeLane);
  if (unit.Stats->Placeable) value *= AdjustPlacementWeight(unit, value);
  return (unit.Stats->ProgressionRatio + 0.2F) * value;  // Prefers cards with a high level or rarity.
}

}  // namespace App::Battle::AISM
