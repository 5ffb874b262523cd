#pragma once

#include <functional>
#include <memory>

#include "ui_common/card_memory.h"

namespace App::Vis {
struct BattleResult;
}

namespace App::Ui {

// What whoever opens "ChestRewardWindow" says beside the ChestData that lies in the PersistentData.
struct ChestParams {
  std::shared_ptr<const Vis::BattleResult> BattleResult;  // After a battle: then the window knows the way on.
  Data::UserStatusData UserStatusData = Data::UserSnapshot::GetUserData();  // To tell what is new.
  std::function<void()> OnWindowClose;                                      // Not after a battle.
};

}  // namespace App::Ui
