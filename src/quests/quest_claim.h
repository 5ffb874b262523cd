#pragma once

#include <functional>

#include "base/vector.h"
#include "data/event_records.h"

namespace App::Ui {

// Claims the reward for a finished quest. The reward flies from `position` to the HUD, or appears in a chest.
void ClaimQuest(const Db::QuestDefinition& quest, Vector3 position, std::function<void()> onClaimed);

}  // namespace App::Ui
