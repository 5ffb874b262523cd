#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "battle/sim/ai/ai_module.h"
#include "battle/sim/ai/placement_evaluator.h"
#include "battle/sim/battle_ui_model.h"

namespace App::Battle::AISM {

// A card and an AI's rating of it.
struct AIUnit {
  std::shared_ptr<const UnitStats> Stats;
  BattleUiButtonModel* Button = nullptr;
  std::optional<PlacementEvaluator> SpellAnalyser;  // Only set for spells, skills and units that have to be placed.
  float Value = 0;                                  // The AI prefers cards with a high value.
  float WeightModifier = 1;                         // How useful the card is in general.
  int LivingCount = 0;                              // The number of its units on the lane.
  bool Visible = true;                              // Whether the card is in the hand.
};

// Base class for AIs that play cards by pressing the battle's buttons, as players do. They rate their cards and save
// energy for the best ones.
class WeightedAI : public AIModule {
protected:
  WeightedAI(ComponentLookup& lookup, int summoner);

  // Returns the cards in the order of `buttons`, followed by the skills of their units.
  std::vector<std::unique_ptr<AIUnit>> AnalyzeTeam(std::span<BattleUiButtonModel* const> buttons) const;

  // Rates all cards and returns the best one that can be played. Returns null if there is none, or if it would cost
  // energy that a better card needs.
  AIUnit* ChooseCard();
  virtual float ScoreUnitValue(AIUnit& unit) = 0;
  float GetScarcity(const AIUnit& unit) const;  // Low if many of the card's units are already on the lane.
  // These two functions return the weight of a card that has to be aimed, multiplied by `factor`. The weight depends on
  // the current positions of the units.
  float AdjustSpellWeight(AIUnit& unit, float factor, float center, float range) const;
  float AdjustPlacementWeight(AIUnit& unit, float factor) const;

  bool TryPlay(AIUnit& unit);  // Returns false if the card can't be played any more.
  // With random decks, replaces the card in the hand after TryPlay. An opponent also replaces a card that it couldn't
  // play. An AI that plays for the user must not do that: human players can't, so the server wouldn't accept it.
  void ReplaceInHand(AIUnit& unit, bool wasPlayed);
  const Components::Charging& Energy() const { return Lookup.Charging[summoner]; }

  const int summoner;
  BattleUiModel& battleModel;
  std::vector<std::unique_ptr<AIUnit>> units;
  AIUnit* preparedUnit = nullptr;
  int waitUntilTimeElapsed = 0;  // The prepared card isn't played before this time.

private:
  int AvailableEnergy() const;
  void OnVisualAdded(int entity);
  void OnUnitDestroyed(int entity);
  void UpdateLivingCount(int entity, int change);

  int totalLivingUnits = 0;
};

}  // namespace App::Battle::AISM
