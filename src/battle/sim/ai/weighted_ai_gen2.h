#pragma once

#include "battle/sim/ai/weighted_ai.h"
#include "battle/sim/keyword_decoder.h"

namespace App::Battle::AISM {

// Finds cards in the hand that go well together, and plays them one after the other.
class PatternMatcher {
public:
  PatternMatcher(const std::vector<std::unique_ptr<AIUnit>>& units, std::span<const AIKeywordPattern> patterns,
                 const CardButtonSwitcher& hand)
      : units(units), patterns(patterns), hand(hand) {}

  bool DetectPattern(bool openingOnly);
  bool Next(int time);  // Loads the next step. False when the pattern is at its end, or no card fits any more.
  AIUnit* ReadyCandidate(int time) const;  // A card for the loaded step, once its time has come.
  const AIKeywordPattern* Current() const { return current; }

private:
  bool Matches(const AIKeywordPattern& pattern) const;

  const std::vector<std::unique_ptr<AIUnit>>& units;
  const std::span<const AIKeywordPattern> patterns;
  const CardButtonSwitcher& hand;
  const AIKeywordPattern* current = nullptr;
  size_t step = 0;
  int nextSpawnTime = 0;
  std::vector<AIUnit*> candidates;
};

// Opens with a combination of cards and goes on with others as long as its hand has any; after that it plays what it
// rates best.
class WeightedAIGen2 : public WeightedAI {
public:
  WeightedAIGen2(ComponentLookup& lookup, int summoner);

protected:
  void Update(const Lib::ECS::RunContext& context) override;

private:
  enum class Strategies { WaitingForFullEnergy, WaitingForMaxCost, Pressuring, FollowingPattern, Opening };
  void ExecutePreparedAction(int time);
  void FreshDecision(int time);
  void UpdateHand();
  bool IsAtMaxEnergy() const { return Energy().CurrentCharge >= 9.5F; }
  float ScoreUnitValue(AIUnit& unit) override;

  Strategies currentStrategy = Strategies::Opening;
  int highestCost = 0;
  PatternMatcher patternMatcher;
};

}  // namespace App::Battle::AISM
