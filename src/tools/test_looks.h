#pragma once

#include "cards/card_controller.h"
#include "map/mission_pin.h"

// What conditions look for on the screen and commands then use. None when it isn't there.
namespace App::Ts {

Ref<Ui::CardController> FindCardForLevelUp();
Ref<Map::BaseMission> FindUnlockedMission();

}  // namespace App::Ts
