#pragma once

#include "cards/card_controller.h"
#include "map/mission_pin.h"

// Find objects on the screen that conditions check and commands use. Return null if there is none.
namespace App::Ts {

Ref<Ui::CardController> FindCardForLevelUp();
Ref<Map::BaseMission> FindUnlockedMission();

}  // namespace App::Ts
