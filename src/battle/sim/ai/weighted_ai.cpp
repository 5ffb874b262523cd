#include "battle/sim/ai/weighted_ai.h"

#include <algorithm>
#include <cmath>

#include "battle/sim/arithmetic.h"
#include "battle/sim/battle_logic.h"
#include "battle/sim/processors/target_memory.h"
#include "data/battle_rules.h"
#include "data/custom_settings.h"

namespace App::Battle::AISM {

namespace {
const Skills::FilterUnitOnly unitsOnly;
constexpr int FullEnergy = 10;  // With exactly this much, the AI doesn't save energy for better cards.
}  // namespace

WeightedAI::WeightedAI(ComponentLookup& lookup, int summoner)
    : AIModule(lookup), summoner(summoner), battleModel(*lookup.Logic->GetBattleModel(summoner)) {
  lookup.Health.OnRemoved.Add<&WeightedAI::OnUnitDestroyed>(this);
  lookup.Visual.OnAdded.Add<&WeightedAI::OnVisualAdded>(this);
}

std::vector<std::unique_ptr<AIUnit>> WeightedAI::AnalyzeTeam(std::span<BattleUiButtonModel* const> buttons) const {
  std::vector<std::unique_ptr<AIUnit>> team;
  auto analyze = [&](BattleUiButtonModel* button) {
    auto unit = std::make_unique<AIUnit>();
    unit->Stats = Lookup.Stats[button->Entity];
    unit->Button = button;
    if (unit->Stats->EffectOnly || unit->Stats->Placeable) unit->SpellAnalyser.emplace(Lookup, button->Entity);
    team.push_back(std::move(unit));
  };
  for (BattleUiButtonModel* button : buttons) analyze(button);
  for (BattleUiButtonModel* button : buttons) {
    if (button->SkillButtonModel) analyze(button->SkillButtonModel);
  }
  return team;
}

AIUnit* WeightedAI::ChooseCard() {
  for (const auto& unit : units) {
    float value = ScoreUnitValue(*unit);
    unit->Value = std::isnan(value) ? 0 : value;
  }
  auto isBetter = [](const auto& a, const auto& b) { return a->Value > b->Value; };
  // An insertion sort, because std::stable_sort would allocate memory each time.
  for (auto unit = units.begin(); unit != units.end(); ++unit) {
    std::rotate(std::upper_bound(units.begin(), unit, *unit, isBetter), unit, unit + 1);
  }

  int energy = AvailableEnergy();
  for (const auto& unit : units) {
    if (unit->Stats->Cost > energy) return nullptr;  // Save energy for this card, because the following ones are worse.
    if (!unit->Visible) continue;
    if (unit->Value > 0 && unit->Button->Available()) return unit.get();
    // This card can't be played yet. Reserve energy for it, so that a worse card is only played if there is enough for
    // both. With exactly FullEnergy, nothing is reserved.
    if (energy != FullEnergy) energy = std::max(energy - unit->Stats->Cost, 0);
  }
  return nullptr;
}

// Returns the energy that the AI may spend. The energy of the first recharge stage (NonLinearEnergies) is kept in
// reserve.
int WeightedAI::AvailableEnergy() const {
  const Db::EnergyPreset& preset = *Lookup.GlobalParams->EnergyPreset;
  float reservedShare = 0;
  if (preset.NonLinearEnabled && !preset.NonLinearEnergies.empty())
    reservedShare = preset.NonLinearEnergies.front().BelowEnergyPercent;
  double reserve = std::floor(reservedShare * float(Energy().MaxCharge));
  return Truncate(double(Energy().CurrentCharge) - reserve);
}

float WeightedAI::GetScarcity(const AIUnit& unit) const {
  float averageLivingCount = float(std::max(totalLivingUnits, 1)) / float(units.size());
  return averageLivingCount / float(std::max(unit.LivingCount, 1));
}

float WeightedAI::AdjustSpellWeight(AIUnit& unit, float factor, float center, float range) const {
  CombatSide side = Lookup.Team[summoner];
  // GetAllTargetsFor finds the opponents of a side. To find the AI's own units, pass the opposite side.
  if (Lookup.EffectStats[unit.Button->Entity]->Friendly) side = FlipSide(side);
  unit.SpellAnalyser->Evaluate(Lookup.TargetMemory->GetAllTargetsFor(side, center, range, &unitsOnly));
  return unit.SpellAnalyser->Weight * factor;
}

float WeightedAI::AdjustPlacementWeight(AIUnit& unit, float factor) const {
  constexpr float beyondTheLane = 30;
  unit.SpellAnalyser->Evaluate(Lookup.TargetMemory->GetAllTargets(-beyondTheLane, beyondTheLane, &unitsOnly));
  return unit.SpellAnalyser->Weight * factor;
}

bool WeightedAI::TryPlay(AIUnit& unit) {
  if (!unit.Button->Available()) return false;
  if (unit.SpellAnalyser) {
    unit.Button->InternalUse(unit.SpellAnalyser->BestPosition);
    Lookup.Animation.StartStateTransition(summoner, AnimationStates::CharacterCast);
  } else {
    Lookup.Animation.StartStateTransition(summoner, AnimationStates::CharacterSummon);
    unit.Button->InternalUse();
  }
  return true;
}

void WeightedAI::ReplaceInHand(AIUnit& unit, bool wasPlayed) {
  bool isOpponent = summoner != Lookup.Logic->LocalPlayerId();
  if (wasPlayed || isOpponent) battleModel.Hand().UseUp(*unit.Button);
}

void WeightedAI::OnVisualAdded(int entity) {
  if (Lookup.Stats.Has(entity) && Lookup.Health.Has(entity)) UpdateLivingCount(entity, 1);
}

void WeightedAI::OnUnitDestroyed(int entity) {
  if (Lookup.IsUnit(entity)) UpdateLivingCount(entity, -1);
}

void WeightedAI::UpdateLivingCount(int entity, int change) {
  if (Lookup.Team[entity] != Lookup.Team[summoner]) return;
  for (const auto& unit : units) {
    if (unit->Stats->Id != Lookup.Stats[entity]->Id) continue;
    unit->LivingCount += change;
    totalLivingUnits += change;
    return;
  }
}

}  // namespace App::Battle::AISM
