#pragma once

#include <functional>

#include "engine/canvas/label.h"
#include "events/game_events_controller.h"
#include "inbox/banner.h"
#include "ui/button.h"
#include "ui/controller.h"

namespace App::Ui {

// One of the news in the row above "EventInfoWindow": its picture, and how long it counts. It goes when that time is
// up.
class EventButtonController final : public Lib::Ui::Controller {
public:
  using Callback = std::function<void(EventButtonController&)>;

  RequiredRef<Lib::Ui::Comp::CButton> BtnEvent;
  RequiredRef<Banner> EventImage;
  RequiredRef<Engine::Label> LblTitle, LblTimer;
  Ref<Engine::Object> PnlNew;  // Nobody has read it yet.
  FIELDS(BtnEvent, EventImage, LblTitle, LblTimer, PnlNew)

  GameEventsController::News EventMsg;

  using Controller::Init;
  void Init(GameEventsController::News message, Callback onClick, Callback onEnded, Callback loadingFinished,
            Callback loadingFailed);
  Ref<const Engine::Sprite> GetEventSprite() const { return EventImage->Get<Engine::Image>()->Picture(); }
  void ShowNewExlamationMark(bool state) {
    if (PnlNew) PnlNew->SetActive(state);
  }

private:
  void Tick();

  Callback onEventEnded;
};

}  // namespace App::Ui
