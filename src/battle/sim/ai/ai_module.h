#pragma once

#include "battle/sim/mission_record.h"
#include "battle/sim/processors/game_processor.h"

namespace App::Battle::AISM {

// The base of those who play without a player.
class AIModule : public Processors::GameProcessor {
public:
  bool Paused = false;

protected:
  explicit AIModule(ComponentLookup& lookup);
  virtual void Update(const Lib::ECS::RunContext& context) = 0;  // Not while it is paused, and not after the battle.

private:
  void Run(const Lib::ECS::RunContext& context, const Lib::ECS::EntitySet& selected) final;
  void OnGameOver(MissionRecord&) { gameOver = true; }
  bool gameOver = false;
};

}  // namespace App::Battle::AISM
