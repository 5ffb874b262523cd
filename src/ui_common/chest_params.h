#pragma once

#include <functional>
#include <memory>

#include "ui_common/card_memory.h"

namespace App::Vis {
struct BattleResult;
}

namespace App::Ui {

// Parameters for "ChestRewardWindow". The chest's contents are passed separately, as ChestData in PersistentData.
struct ChestParams {
  // Only set after a battle. The window then opens the next screen itself.
  std::shared_ptr<const Vis::BattleResult> BattleResult;
  // The player's cards and level before the reward, so that the window can show what is new.
  Data::UserStatusData UserStatusData = Data::UserSnapshot::GetUserData();
  std::function<void()> OnWindowClose;  // Only called if BattleResult isn't set.
};

}  // namespace App::Ui
