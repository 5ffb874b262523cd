#pragma once

#include "battle/sim/ai/weighted_ai.h"
#include "battle/sim/random.h"

namespace App::Battle::AISM {

// Plays the highest-rated card that can be played. After the first few seconds of a battle, waits a random amount of
// time before each card. The weaker the team, the longer the maximum delay.
class WeightedAIGen1 : public WeightedAI {
public:
  WeightedAIGen1(ComponentLookup& lookup, int summoner);

protected:
  void Update(const Lib::ECS::RunContext& context) override;

private:
  void AnalyzeHand();
  void FreezeAI();
  float ScoreUnitValue(AIUnit& unit) override;

  BattleRandom rng;  // Only determines the delays.
  int timeElapsed = 0;
};

}  // namespace App::Battle::AISM
