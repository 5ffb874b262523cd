#pragma once

#include <functional>
#include <string>

#include "battle/sim/battle_logic.h"

namespace App::Battle {

// Prints a line for nearly every battle event: the time, what happened, and to whom. Call this before InitEntities,
// which already raises some of the events.
void TraceBattle(BattleLogic& logic, std::function<void(const std::string&)> print);

}  // namespace App::Battle
