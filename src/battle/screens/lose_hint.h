#pragma once

#include <string_view>

#include "battle/sim/battle_models.h"

namespace App::Ui {

// How a beaten player could do better next time.
enum class LoseHint { FreeStuff, PartyLvlUp, InventoryLvlUp, Arena, Grind };

bool IsArenaOpen();
LoseHint ChooseLoseHint(const Vis::BattleResult& result);
std::string_view GetText(LoseHint hint);  // Its key.

}  // namespace App::Ui
