#pragma once

#include <string_view>
#include <vector>

#include "battle/sim/component_lookup.h"

namespace App::Battle::AISM {

// Tells an AI what an aimed card is worth right now, and where. Most count what they would reach in each part of the
// lane and take the best stretch that is as wide as their area; walls, portals and the like follow rules of their own.
class PlacementEvaluator {
public:
  PlacementEvaluator(ComponentLookup& lookup, int card);
  void Evaluate(const Lib::ECS::EntityList& units);  // Those that matter to the card.

  float Weight = 0;
  float BestPosition = 0;

private:
  struct Method;
  static const Method& MethodFor(std::string_view spell, bool isUnit);

  void EvaluateSegments(const Lib::ECS::EntityList& units);
  template <int Offset>  // In front of them, or behind.
  void EvaluateWallMine(const Lib::ECS::EntityList& units);
  void EvaluatePortal(const Lib::ECS::EntityList& units);
  void EvaluateUnit(const Lib::ECS::EntityList& units);
  void PlaceBeforeSummoner(float distance);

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
  const bool centering;
  const Method& method;
  std::vector<float> segments;  // What each lane unit is worth.
};

}  // namespace App::Battle::AISM
