#pragma once

#include "engine/canvas/label.h"
#include "engine/core/coroutine.h"
#include "progress/event_model.h"
#include "ui/button.h"

namespace App::Ui {

// Shows the player's stamina for battles in a live event, and when it will next increase.
class StaminaController final : public Engine::Component {
public:
  RequiredRef<Engine::Label> StaminaText, MaxStaminaText, ReplenishTime;
  RequiredRef<Lib::Ui::Comp::CButton> RefillButton;  // The window handles its clicks.
  FIELDS(StaminaText, MaxStaminaText, ReplenishTime, RefillButton)

  void Set(EventModelPtr eventModel);
  float GetReplenishTimeSec() const;
  long GetMinutesToNextStamina() const;

private:
  Engine::Coroutine RefreshEverySecond();

  EventModelPtr eventModel;
  Engine::CoroutineHandle refreshCoroutine;
};

}  // namespace App::Ui
