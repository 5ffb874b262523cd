#pragma once

#include "cards/card_controller.h"
#include "map/mission_pin.h"

// Functions that find objects on the screen, for both conditions and commands. They return null if there is no such
// object.
namespace App::Ts {

Ref<Ui::CardController> FindCardForLevelUp();
Ref<Map::BaseMission> FindUnlockedMission();

}  // namespace App::Ts
