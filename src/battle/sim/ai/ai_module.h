#pragma once

#include "battle/sim/mission_record.h"
#include "battle/sim/processors/game_processor.h"

namespace App::Battle::AISM {

// Base class for AIs that play cards.
class AIModule : public Processors::GameProcessor {
public:
  bool Paused = false;

protected:
  explicit AIModule(ComponentLookup& lookup);
  // Lets the AI act. Not called while the AI is paused, or after the end of the battle.
  virtual void Update(const Lib::ECS::RunContext& context) = 0;

private:
  void Run(const Lib::ECS::RunContext& context, const Lib::ECS::EntitySet& selected) final;
  void OnGameOver(MissionRecord&) { gameOver = true; }
  bool gameOver = false;
};

}  // namespace App::Battle::AISM
