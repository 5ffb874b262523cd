#pragma once

#include <string>

#include "engine/canvas/label.h"
#include "engine/core/object.h"
#include "ui/button.h"

namespace App::Ui {

// A small tile for a quest. Depending on the quest's state, it shows a lock, a button that starts the battle, a chest
// to claim, or that the quest has been claimed.
class QuestItem final : public Engine::Component {
public:
  enum class Type { Easy, Normal, Hard };
  enum class State { Claimed, ForClaim, Running };

  RequiredRef<Lib::Ui::Comp::CButton> FightBtn;
  Ref<Lib::Ui::Comp::CButton> ClaimChestBtn;
  RequiredRef<Engine::Object> LockGo, CounterPanel, CheckerImg, ClaimedTxt;
  Ref<Engine::Object> ChestGlowGo, ChestImg;
  RequiredRef<Engine::Label> CounterProgressTxt, CounterMaxTxt;
  std::string Id;
  FIELDS(FightBtn, ClaimChestBtn, LockGo, ChestGlowGo, CounterPanel, CheckerImg, ChestImg, ClaimedTxt,
         CounterProgressTxt, CounterMaxTxt, Id)

  void SetState(State state);
  void ShowFightBtn() { FightBtn->Owner()->SetActive(true); }
  void SetCounter(int progress, int max);

  void Created() override;
};

}  // namespace App::Ui
