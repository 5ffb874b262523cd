#pragma once

#include <vector>

#include "cards/slot_controller.h"

namespace App::Ui::RandomDeckSwitcher {

// Returns true if the player may fight with their team. If random decks are enabled, the team has to be full, unless
// the player owns too few cards. Checks the saved team if `playerSlots` is null.
bool MeetsCardRequirements(bool showMessage, const std::vector<Ref<SlotController>>* playerSlots = nullptr);

}  // namespace App::Ui::RandomDeckSwitcher
