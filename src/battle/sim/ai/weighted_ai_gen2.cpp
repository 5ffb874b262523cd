#include "battle/sim/ai/weighted_ai_gen2.h"

#include <algorithm>

#include "battle/sim/battle_logic.h"

namespace App::Battle::AISM {

namespace {

constexpr int PatternDelay = 1000;  // The minimum delay before each card of a pattern, in milliseconds.
constexpr int CardDelay = 50;       // The minimum time between any two cards, in milliseconds.

bool HasKeywords(const AIUnit& unit, int keywords) { return (unit.Stats->KeywordMask & keywords) == keywords; }

}  // namespace

bool PatternMatcher::DetectPattern(bool openingOnly) {
  for (const AIKeywordPattern& pattern : patterns) {
    if ((openingOnly && !pattern.Opening) || !Matches(pattern)) continue;
    current = &pattern;
    step = 0;
    return true;
  }
  return false;
}

// Returns true if the hand contains a card for each step of the pattern. From the second step on, the first card in the
// queue counts, too, because it will be in the hand by then.
bool PatternMatcher::Matches(const AIKeywordPattern& pattern) const {
  Lib::ECS::EntitySet usedCards;
  for (size_t i = 0; i < pattern.KeywordMasks.size(); i++) {
    auto card = std::ranges::find_if(units, [&](const auto& unit) {
      bool isInHandByThen = unit->Visible || (i > 0 && unit->Button == hand.Queued());
      return isInHandByThen && !usedCards.Has(unit->Button->Entity) && HasKeywords(*unit, pattern.KeywordMasks[i]);
    });
    if (card == units.end()) return false;
    usedCards.Add((*card)->Button->Entity);
  }
  return true;
}

bool PatternMatcher::Next(int time) {
  if (current && step < current->KeywordMasks.size()) {
    candidates.clear();
    for (const auto& unit : units) {
      if (unit->Visible && HasKeywords(*unit, current->KeywordMasks[step])) candidates.push_back(unit.get());
    }
    if (!candidates.empty()) {
      nextSpawnTime = time + PatternDelay;
      step++;
      return true;
    }
  }
  current = nullptr;
  return false;
}

AIUnit* PatternMatcher::ReadyCandidate(int time) const {
  if (nextSpawnTime >= time) return nullptr;
  auto ready = std::ranges::find_if(candidates, [](const AIUnit* unit) { return unit->Button->Available(); });
  return ready == candidates.end() ? nullptr : *ready;
}

WeightedAIGen2::WeightedAIGen2(ComponentLookup& lookup, int summoner)
    : WeightedAI(lookup, summoner),
      patternMatcher(units, lookup.Logic->Config.UnitStatsFactory.KeywordDecoder.Patterns, battleModel.Hand()) {
  units = AnalyzeTeam(battleModel.UnitButtons());
  float bestHint = 0;
  for (const auto& unit : units) {
    highestCost = std::max(highestCost, unit->Stats->Cost);
    bestHint = std::max(bestHint, unit->Stats->AIHint);
  }
  for (const auto& unit : units) unit->WeightModifier = bestHint == 0 ? 0 : unit->Stats->AIHint / bestHint;
  UpdateHand();
}

void WeightedAIGen2::UpdateHand() {
  if (!Lookup.GlobalParams->RandomDecks) return;
  for (const auto& unit : units) unit->Visible = battleModel.Hand().IsVisible(unit->Button->Entity);
}

void WeightedAIGen2::Update(const Lib::ECS::RunContext& context) {
  int time = context.TotalTime;
  ExecutePreparedAction(time);
  switch (currentStrategy) {
    case Strategies::Opening:
      if (patternMatcher.DetectPattern(/*openingOnly*/ true)) {
        patternMatcher.Next(time);
        currentStrategy = Strategies::FollowingPattern;
      } else {
        currentStrategy = Strategies::WaitingForMaxCost;
      }
      break;
    case Strategies::WaitingForMaxCost:
      // No pattern has been chosen at this point, so the next Update calls FreshDecision.
      if (Energy().CurrentCharge >= float(highestCost)) currentStrategy = Strategies::FollowingPattern;
      break;
    case Strategies::FollowingPattern:
      if (!patternMatcher.Current()) FreshDecision(time);
      else if (AIUnit* unit = patternMatcher.ReadyCandidate(time)) preparedUnit = unit;
      break;
    case Strategies::WaitingForFullEnergy:
      if (IsAtMaxEnergy()) FreshDecision(time);
      break;
    case Strategies::Pressuring:
      if (AIUnit* unit = ChooseCard()) preparedUnit = unit;
      break;
  }
}

void WeightedAIGen2::ExecutePreparedAction(int time) {
  if (!preparedUnit || time < waitUntilTimeElapsed) return;
  AIUnit& unit = *preparedUnit;
  bool wasPlayed = TryPlay(unit);
  if (wasPlayed) waitUntilTimeElapsed = time + CardDelay;
  preparedUnit = nullptr;
  if (Lookup.GlobalParams->RandomDecks) {
    ReplaceInHand(unit, wasPlayed);
    UpdateHand();
  }
  if (currentStrategy == Strategies::FollowingPattern && !patternMatcher.Next(time)) FreshDecision(time);
}

void WeightedAIGen2::FreshDecision(int time) {
  if (!patternMatcher.DetectPattern(/*openingOnly*/ false)) {
    currentStrategy = Strategies::Pressuring;
  } else if (patternMatcher.Current()->WaitForFull && !IsAtMaxEnergy()) {
    currentStrategy = Strategies::WaitingForFullEnergy;
  } else {
    patternMatcher.Next(time);
    currentStrategy = Strategies::FollowingPattern;
  }
}

float WeightedAIGen2::ScoreUnitValue(AIUnit& unit) {
  if (!unit.Visible) return 0;
  const UnitStats& stats = *unit.Stats;
  float value = (stats.UnitType == UnitTypes::Tank ? 1.5F : 1.0F) * (unit.WeightModifier * GetScarcity(unit));
  if (stats.Cost >= 1) {  // The longer the card still has to charge, the lower its value.
    const Components::Charging& charge = Lookup.Charging[unit.Button->Entity];
    auto cost = float(stats.Cost);
    float missingCharge = float(charge.MaxCharge) - charge.CurrentCharge;
    // The energy that the summoner gains while the card charges.
    float energyUntilCharged = missingCharge * Energy().ChargeSpeedMs;
    float readiness = std::max(0.0F, (cost - energyUntilCharged) / cost);
    value = value * readiness * readiness;
  }
  constexpr float wholeLane = 50;
  // AdjustSpellWeight and AdjustPlacementWeight return a multiple of `value`, so these lines square it.
  if (stats.EffectOnly) value *= AdjustSpellWeight(unit, value, Lookup.Position[summoner], wholeLane) * 3;
  if (stats.Placeable) value *= AdjustPlacementWeight(unit, value);
  // Prefers cards with a high level or rarity, and units with a long range.
  return (stats.ProgressionRatio + 0.2F) * (value * std::max(1.0F, stats.Range - 3) / 3);
}

}  // namespace App::Battle::AISM
