#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "battle/sim/ai/ai_module.h"
#include "battle/sim/ai/placement_evaluator.h"
#include "battle/sim/battle_ui_model.h"

namespace App::Battle::AISM {

// One card as an AI sees it.
struct AIUnit {
  std::shared_ptr<const UnitStats> Stats;
  BattleUiButtonModel* Button = nullptr;
  std::optional<PlacementEvaluator> SpellAnalyser;  // Of what has to be aimed: spells, and units that are placed.
  float Value = 0;                                  // The higher, the sooner it is played.
  float WeightModifier = 1;                         // What its designer thinks of it.
  int LivingCount = 0;                              // How many of it are on the lane.
  bool Visible = true;                              // In the hand.
};

// What both AIs have in common that play a deck as a player does, through its buttons: they rate their cards and save
// energy for the best of them.
class WeightedAI : public AIModule {
protected:
  WeightedAI(ComponentLookup& lookup, int summoner);

  // The cards in their order, then the skills of their units.
  std::vector<std::unique_ptr<AIUnit>> AnalyzeTeam(std::span<BattleUiButtonModel* const> buttons) const;

  // Rates them all and picks the best; none while energy is short for the best.
  AIUnit* ChooseCard();
  virtual float ScoreUnitValue(AIUnit& unit) = 0;
  float GetScarcity(const AIUnit& unit) const;  // Low when there are many of it already.
  float AdjustSpellWeight(AIUnit& unit, float base, float center, float range) const;  // By whom it could reach there.
  float AdjustPlacementWeight(AIUnit& unit, float base) const;

  void Play(AIUnit& unit);
  const Components::Charging& Energy() const { return Lookup.Charging[summoner]; }

  const int summoner;
  BattleUiModel& battleModel;
  std::vector<std::unique_ptr<AIUnit>> units;
  AIUnit* preparedUnit = nullptr;
  int waitUntilTimeElapsed = 0;  // Before that it isn't played.

private:
  int AvailableEnergy() const;
  void OnVisualAdded(int entity);
  void OnUnitDestroyed(int entity);
  void Count(int entity, int change);

  int totalLivingUnits = 0;
};

}  // namespace App::Battle::AISM
