#pragma once

#include "engine/canvas/label.h"
#include "engine/core/routine.h"
#include "progress/event_model.h"
#include "ui/button.h"

namespace App::Ui {

// How many battles the player can still fight in an event, and when there will be one more.
class StaminaController final : public Engine::Component {
public:
  Ref<Engine::Label> StaminaText, MaxStaminaText, ReplenishTime;
  Ref<Lib::Ui::Comp::CButton> RefillButton;  // Who presses it is the window's business.
  FIELDS(Required(StaminaText), Required(MaxStaminaText), Required(ReplenishTime), Required(RefillButton))

  void Set(EventModelPtr eventModel);
  float GetReplenishTimeSec() const;
  long MinutesToNext() const;

private:
  Engine::Routine Refresh();

  EventModelPtr eventModel;
  Engine::RoutineHandle refreshing;
};

}  // namespace App::Ui
