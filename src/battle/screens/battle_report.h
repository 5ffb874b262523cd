#pragma once

#include <memory>

#include "battle/sim/battle_models.h"

// Reports the result of a battle to the server. The response is stored in PersistentData, where the next screens read
// it: "ChestData" contains the rewards, and "FinishMissionResp" means that the server has responded.
namespace App::Vis {

void SendFinishMission(std::shared_ptr<PostBattleModel> battle);

}  // namespace App::Vis
