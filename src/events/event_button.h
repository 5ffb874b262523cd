#pragma once

#include <functional>

#include "engine/canvas/label.h"
#include "events/game_events_controller.h"
#include "inbox/banner.h"
#include "ui/button.h"
#include "ui/controller.h"

namespace App::Ui {

// The button for a news item in "EventInfoWindow", with the item's image. If the button shows the remaining time, it is
// destroyed when the time is up.
class EventButtonController final : public Lib::Ui::Controller {
public:
  using Callback = std::function<void(EventButtonController&)>;

  RequiredRef<Lib::Ui::Comp::CButton> BtnEvent;
  RequiredRef<Banner> EventImage;
  RequiredRef<Engine::Label> LblTitle, LblTimer;
  Ref<Engine::Object> PnlNew;  // Visible until the player has read the news item.
  FIELDS(BtnEvent, EventImage, LblTitle, LblTimer, PnlNew)

  GameEventsController::News EventMsg;

  using Controller::Init;
  void Init(GameEventsController::News message, Callback onClick, Callback onEnded, Callback loadingFinished,
            Callback loadingFailed);
  Ref<const Engine::Sprite> GetEventSprite() const { return EventImage->Get<Engine::Image>()->GetSprite(); }
  void ShowNewExlamationMark(bool state) {
    if (PnlNew) PnlNew->SetActive(state);
  }

private:
  void UpdateTimer();

  Callback onEventEnded;
};

}  // namespace App::Ui
