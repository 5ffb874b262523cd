#pragma once

#include <functional>
#include <string>

#include "battle/sim/battle_logic.h"

namespace App::Battle {

// Prints a line for nearly every event of a battle: the time, what has happened, and to whom. Call this before
// InitEntities, which already raises some of the events.
void TraceBattle(BattleLogic& logic, std::function<void(const std::string&)> print);

}  // namespace App::Battle
