#pragma once

#include <memory>

#include "battle/sim/battle_models.h"

// Tells the server how a battle went. What it gives lies in the PersistentData for the screens that follow:
// "ChestData", and "FinishMissionResp" as a sign that it has answered.
namespace App::Vis {

void SendFinishMission(std::shared_ptr<PostBattleModel> battle);

}  // namespace App::Vis
