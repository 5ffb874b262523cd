#pragma once

#include <string>

#include "engine/canvas/label.h"
#include "engine/core/object.h"
#include "ui/button.h"

namespace App::Ui {

// A small tile for one quest: locked, with a fight for it, with a chest that waits, or done.
class QuestItem final : public Engine::Component {
public:
  enum class Type { Easy, Normal, Hard };
  enum class State { Claimed, ForClaim, Running };

  Ref<Lib::Ui::Comp::CButton> FightBtn;
  Ref<Lib::Ui::Comp::CButton> ClaimChestBtn;  // Some have none.
  Ref<Engine::Object> LockGo, ChestGlowGo, CounterPanel, CheckerImg, ChestImg, ClaimedTxt;
  Ref<Engine::Label> CounterProgressTxt, CounterMaxTxt;
  std::string Id;
  FIELDS(Required(FightBtn), ClaimChestBtn, Required(LockGo), ChestGlowGo, Required(CounterPanel), Required(CheckerImg),
         ChestImg, Required(ClaimedTxt), Required(CounterProgressTxt), Required(CounterMaxTxt), Id)

  void SetState(State state);
  void ShowFightBtn() { FightBtn->Owner()->SetActive(true); }
  void SetCounter(int progress, int max);

  void Created() override;
};

}  // namespace App::Ui
