#pragma once

#include <string_view>
#include <vector>

#include "battle/sim/component_lookup.h"

namespace App::Battle::AISM {

// Finds the best position for a card that has to be aimed, and rates how useful the card would be for an AI right now.
// For most cards, scores each unit, and slides a window as wide as the card's area along the lane to find the highest
// total score. Walls, portals and some other cards have their own rules.
class PlacementEvaluator {
public:
  PlacementEvaluator(ComponentLookup& lookup, int card);
  // Sets BestPosition and Weight. `units` contains the units that the spell could affect, or all units on the lane if
  // the card places a unit.
  void Evaluate(const Lib::ECS::EntityList& units);

  float Weight = 0;
  float BestPosition = 0;

private:
  struct Method;
  static const Method& MethodFor(std::string_view spell, bool isUnit);

  void EvaluateSegments(const Lib::ECS::EntityList& units);
  template <int Offset>  // 1 means in front of the foremost opponent, -1 behind it.
  void EvaluateWallMine(const Lib::ECS::EntityList& units);
  void EvaluatePortal(const Lib::ECS::EntityList& units);
  void EvaluateUnit(const Lib::ECS::EntityList& units);
  void PlaceInFrontOfSummoner(float distance);

  float MeasureHatred(int target) const;
  float ScoreUnitForDamage(int target) const;
  float ScoreStaticUnitForDamage(int target) const;
  float ScoreUnitForHealing(int target) const;
  float ScoreUnitForStatus(int) const { return 0.4F; }
  float ScoreHurricane(int target) const;
  float ScoreOpponent(int target) const;
  float ScoreOne(int) const { return 1; }

  ComponentLookup& lookup;
  const int card;
  const CombatSide side;
  const int halfLevelLength;
  const float areaSize;
  const bool isCentered;
  const Method& method;
  std::vector<float> segments;  // For each section of length 1, the sum of its units' scores.
};

}  // namespace App::Battle::AISM
