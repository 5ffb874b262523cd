#pragma once

#include <vector>

#include "cards/slot_controller.h"

namespace App::Ui::RandomDeckSwitcher {

// Whether the player may fight with their team. While everybody plays random decks it has to be full, as soon as they
// own so many cards. Without slots it is the saved team.
bool MeetsCardRequirements(bool showMessage, const std::vector<Ref<SlotController>>* playerSlots = nullptr);

}  // namespace App::Ui::RandomDeckSwitcher
