#pragma once

#include "engine/canvas/label.h"
#include "engine/core/coroutine.h"
#include "progress/event_model.h"
#include "ui/button.h"

namespace App::Ui {

// How many battles the player can still fight in an event, and when there will be one more.
class StaminaController final : public Engine::Component {
public:
  RequiredRef<Engine::Label> StaminaText, MaxStaminaText, ReplenishTime;
  RequiredRef<Lib::Ui::Comp::CButton> RefillButton;  // Who presses it is the window's business.
  FIELDS(StaminaText, MaxStaminaText, ReplenishTime, RefillButton)

  void Set(EventModelPtr eventModel);
  float GetReplenishTimeSec() const;
  long MinutesToNext() const;

private:
  Engine::Coroutine Refresh();

  EventModelPtr eventModel;
  Engine::CoroutineHandle refreshing;
};

}  // namespace App::Ui
