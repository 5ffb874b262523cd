#pragma once

#include "engine/canvas/label.h"
#include "engine/core/coroutine.h"
#include "progress/event_model.h"
#include "ui/button.h"

namespace App::Ui {

// Shows the player's stamina for the battles of a live event, and when it will increase.
class StaminaController final : public Engine::Component {
public:
  RequiredRef<Engine::Label> StaminaText, MaxStaminaText, ReplenishTime;
  RequiredRef<Lib::Ui::Comp::CButton> RefillButton;  // Clicks are handled by the window.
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
