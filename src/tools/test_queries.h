#pragma once

#include "cards/card_controller.h"
#include "map/mission_pin.h"

// These functions find objects on the screen, for both conditions and commands. They return null if there is none.
namespace App::Ts {

Ref<Ui::CardController> FindCardForLevelUp();
Ref<Map::BaseMission> FindUnlockedMission();

}  // namespace App::Ts
