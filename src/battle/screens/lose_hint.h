#pragma once

#include <string_view>

#include "battle/sim/battle_models.h"

namespace App::Ui {

// Advice for a player who has lost a battle.
enum class LoseHint { NewCards, FreeStuff, PartyLvlUp, InventoryLvlUp, Arena, Grind };

bool IsArenaOpen();
LoseHint ChooseLoseHint(const Vis::BattleResult& result);
std::string_view GetText(LoseHint hint);  // Returns the text key.

}  // namespace App::Ui
