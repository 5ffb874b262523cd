#pragma once

#include "cards/card_controller.h"
#include "map/mission_pin.h"

// Finds what conditions check on the screen and commands then use. Returns null if it isn't there.
namespace App::Ts {

Ref<Ui::CardController> FindCardForLevelUp();
Ref<Map::BaseMission> FindUnlockedMission();

}  // namespace App::Ts
