#pragma once

#include "battle/sim/ai/weighted_ai.h"
#include "battle/sim/keyword_decoder.h"

namespace App::Battle::AISM {

// Finds patterns (AIKeywordPattern) that can be played from the current hand, and chooses the cards step by step.
class PatternMatcher {
public:
  PatternMatcher(const std::vector<std::unique_ptr<AIUnit>>& units, std::span<const AIKeywordPattern> patterns,
                 const CardButtonSwitcher& hand)
      : units(units), patterns(patterns), hand(hand) {}

  bool DetectPattern(bool openingOnly);
  bool Next(int time);  // Prepares the next step of the pattern. Returns false if there is none, or if no card fits.
  // Returns a card for the prepared step, or null if it isn't time yet or no card is ready.
  AIUnit* ReadyCandidate(int time) const;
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

// Starts with an opening pattern, and plays other patterns as long as the hand contains the cards for one. After that,
// plays the highest-rated card that can be played.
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
  bool IsAtMaxEnergy() const { return Energy().CurrentCharge >= 9.5F; }  // The usual maximum is 10.
  float ScoreUnitValue(AIUnit& unit) override;

  Strategies currentStrategy = Strategies::Opening;
  int highestCost = 0;
  PatternMatcher patternMatcher;
};

}  // namespace App::Battle::AISM
