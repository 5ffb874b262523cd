#pragma once

#include <vector>

#include "cards/slot_controller.h"

namespace App::Ui::RandomDeckSwitcher {

// Returns whether the player may fight with their team. While random decks are switched on, the team has to be full,
// unless the player owns too few cards. Checks the saved team if `playerSlots` is null.
bool MeetsCardRequirements(bool showMessage, const std::vector<Ref<SlotController>>* playerSlots = nullptr);

}  // namespace App::Ui::RandomDeckSwitcher
