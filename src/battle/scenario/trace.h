#pragma once

#include <functional>
#include <string>

#include "battle/sim/battle_logic.h"

namespace App::Battle {

// Prints a line for each event of a battle: the time, what has happened, and to whom. To get all events, call this
// before InitEntities.
void TraceBattle(BattleLogic& logic, std::function<void(const std::string&)> print);

}  // namespace App::Battle
