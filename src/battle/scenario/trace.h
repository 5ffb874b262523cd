#pragma once

#include <functional>
#include <string>

#include "battle/sim/battle_logic.h"

namespace App::Battle {

// One line for everything that happens in a battle: its time, what, and who. Before InitEntities it hears it all.
void TraceBattle(BattleLogic& logic, std::function<void(const std::string&)> print);

}  // namespace App::Battle
