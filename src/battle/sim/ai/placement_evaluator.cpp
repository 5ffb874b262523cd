#include "battle/sim/ai/placement_evaluator.h"

#include <algorithm>

#include "battle/sim/arithmetic.h"
#include "battle/sim/battle_logic.h"

namespace App::Battle::AISM {

using Lib::ECS::EntityList;

struct PlacementEvaluator::Method {
  std::string_view spell;
  float (PlacementEvaluator::*score)(int target) const = nullptr;
  void (PlacementEvaluator::*rule)(const EntityList& units) = nullptr;  // If set, used instead of `score`.
};

const PlacementEvaluator::Method& PlacementEvaluator::MethodFor(std::string_view spell, bool isUnit) {
  using Self = PlacementEvaluator;
  static const Method methods[] = {
      {.spell = "Mine1", .rule = &Self::EvaluateWallMine<-1>},
      {.spell = "Wall1", .rule = &Self::EvaluateWallMine<1>},
      {.spell = "Portal1", .rule = &Self::EvaluatePortal},
      {.spell = "MeteorSwarm", .score = &Self::ScoreOpponent},
      {.spell = "Battlerage", .score = &Self::ScoreUnitForStatus},
      {.spell = "Invulnerability", .score = &Self::ScoreUnitForStatus},
      {.spell = "Freeze", .score = &Self::ScoreUnitForStatus},
      {.spell = "Slow", .score = &Self::ScoreUnitForStatus},
      {.spell = "FirePillar", .score = &Self::ScoreStaticUnitForDamage},
      {.spell = "Meteor", .score = &Self::ScoreStaticUnitForDamage},
      {.spell = "Lightning", .score = &Self::ScoreUnitForDamage},
      {.spell = "GroundSpikes", .score = &Self::ScoreUnitForDamage},
      {.spell = "MonkeyAcid", .score = &Self::ScoreUnitForDamage},
      {.spell = "Hurricane", .score = &Self::ScoreHurricane},
      {.spell = "Healing", .score = &Self::ScoreUnitForHealing},
  };
  static const Method anyUnit{.rule = &Self::EvaluateUnit};
  static const Method anySpell{.score = &Self::ScoreOne};
  const Method* found = std::ranges::find(methods, spell, &Method::spell);
  if (found != std::end(methods)) return *found;
  return isUnit ? anyUnit : anySpell;
}

PlacementEvaluator::PlacementEvaluator(ComponentLookup& lookup, int card)
    : lookup(lookup),
      card(card),
      side(lookup.Team[card]),
      halfLevelLength(lookup.Logic->Config.Level.Distance / 2),
      areaSize(lookup.EffectStats[card]->Range * 2),
      isCentered(lookup.EffectStats[card]->Type != "Hurricane"),
      method(MethodFor(lookup.EffectStats[card]->Type, lookup.IsUnit(card))),
      segments(size_t(std::max(lookup.Logic->Config.Level.Distance, 0))) {}

void PlacementEvaluator::Evaluate(const EntityList& units) {
  if (method.rule) (this->*method.rule)(units);
  else EvaluateSegments(units);
}

void PlacementEvaluator::EvaluateSegments(const EntityList& units) {
  std::ranges::fill(segments, 0.0F);
  auto halfLength = float(halfLevelLength);
  for (int unit : units) {
    int segment = Truncate(lookup.Position[unit] + halfLength);
    if (segment < 0 || segment >= int(segments.size())) continue;
    segments[size_t(segment)] += (this->*method.score)(unit);
  }
  // Slide a window as wide as the spell's area along the lane. If several positions are equally good, choose the last
  // one, which is closest to the summoner on the right.
  auto width = size_t(std::max(Truncate(areaSize), 0));
  float score = 0;
  for (size_t i = 0; i < std::min(width, segments.size()); i++) score += segments[i];
  Weight = score;
  size_t bestStart = 0;
  for (size_t start = 1; start + width <= segments.size(); start++) {
    score = score - segments[start - 1] + segments[start + width - 1];
    bool isBest = score > 0 && score >= Weight;
    if (!isBest) continue;
    Weight = score;
    bestStart = start;
  }
  // A hurricane starts at the edge that is closest to its own summoner. Everything else is centred.
  float edge = side == CombatSide::Player ? 0 : 1;
  BestPosition = float(bestStart) + float(width) * (isCentered ? 0.5F : edge) - halfLength;
}

// Chooses a position next to the foremost opponent.
template <int Offset>
void PlacementEvaluator::EvaluateWallMine(const EntityList& units) {
  CombatSide opponents = FlipSide(side);
  int foremost = -1;
  for (int unit : units) {
    if (lookup.Team[unit] != opponents) continue;
    // Each side's units are sorted from left to right, so the left side's foremost unit is its last one, and the right
    // side's is its first one.
    if (foremost == -1 || opponents == CombatSide::Player) foremost = unit;
  }
  Weight = foremost == -1 ? 0 : 1;
  if (foremost != -1) BestPosition = lookup.Position[foremost] + Offset * Forward(opponents);
}

// Gives the card a low weight if the AI already has a portal, because a second one is of little use.
void PlacementEvaluator::EvaluatePortal(const EntityList& units) {
  bool hasPortal = std::any_of(units.begin(), units.end(), [this](int unit) {
    return lookup.Team[unit] == side && lookup.Stats[unit] == lookup.Stats[card];
  });
  Weight = hasPortal ? 0.1F : 1.0F;
  PlaceInFrontOfSummoner(1);
}

void PlacementEvaluator::EvaluateUnit(const EntityList&) {
  Weight = 1;
  PlaceInFrontOfSummoner(0.1F);
}

void PlacementEvaluator::PlaceInFrontOfSummoner(float distance) {
  BestPosition = lookup.Position[lookup.GetPlayer(side)] + distance * Forward(side);
}

// Rates how much the AI would benefit from killing this opponent.
float PlacementEvaluator::MeasureHatred(int target) const {
  const UnitStats& stats = *lookup.Stats[target];
  float hatred = stats.AIHint;
  if (stats.Id == "Sniper1") hatred = 3;
  for (const char* id : {"Glaive1", "Kid1", "Mortar1", "MovingFront1"}) {
    if (stats.Id == id) hatred = 2;
  }
  if (stats.Aura != AuraTypes::None) hatred *= 2;
  if (stats.Splash) hatred *= stats.SplashRange / 3 + 1;
  return hatred;
}

float PlacementEvaluator::ScoreUnitForDamage(int target) const {
  auto power = float(lookup.EffectStats[card]->Power);
  auto health = float(lookup.Health[target]);
  return (power < health ? power / health : 1) * MeasureHatred(target);
}

float PlacementEvaluator::ScoreStaticUnitForDamage(int target) const {
  return lookup.Moving.Has(target) ? 0 : ScoreUnitForDamage(target);
}

float PlacementEvaluator::ScoreUnitForHealing(int target) const {
  const UnitStats& stats = *lookup.Stats[target];
  float healthShare = float(lookup.Health[target]) / float(stats.Health);
  return 1 - healthShare * stats.AIHint;
}

// Returns a score from 0 to 2. The closer a unit is to the AI's own summoner, the higher its score.
float PlacementEvaluator::ScoreHurricane(int target) const {
  auto halfLength = float(halfLevelLength);
  return (halfLength - Forward(side) * lookup.Position[target]) / halfLength;
}

float PlacementEvaluator::ScoreOpponent(int target) const { return lookup.Team[target] == side ? -1 : 1; }

}  // namespace App::Battle::AISM
