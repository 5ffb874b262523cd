#pragma once

#include <functional>

#include "base/vector.h"
#include "data/event_records.h"

namespace App::Ui {

// Takes what a finished quest brings. It flies from that place to the strip above, or lies in a chest.
void ClaimQuest(const Db::QuestDefinition& quest, Vector3 place, std::function<void()> onClaimed);

}  // namespace App::Ui
