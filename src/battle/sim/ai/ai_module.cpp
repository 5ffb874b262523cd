/*
 * Passes each run on to the derived AI's Update until a loss, victory or draw sets a flag that is
 * never cleared.
 */
#include "battle/sim/ai/ai_module.h"

#include "battle/sim/battle_logic.h"

namespace App::Battle::AISM {

// Needs lookup.Logic to be set already, because the constructor subscribes to its events.
AIModule::AIModule(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Character}) {
  EventReporter& events = lookup.Logic->Events;
  events.OnLoss.Add<&AIModule::OnGameOver>(this);
  events.OnVictory.Add<&AIModule::OnGameOver>(this);
  events.OnDraw.Add<&AIModule::OnGameOver>(this);
}

void AIModule::Run(const Lib::ECS::RunContext& context, const Lib::ECS::EntitySet&) {
  if (!Paused && !gameOver) Update(context);
}

}  // namespace App::Battle::AISM
