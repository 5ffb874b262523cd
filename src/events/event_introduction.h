#pragma once

#include "engine/canvas/label.h"
#include "engine/core/coroutine.h"
#include "inbox/banner.h"
#include "progress/event_model.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// "EventIntroductionWindow": describes a live event and lets the player join it. Leads to the event's own window.
class EventIntroductionController final : public Lib::Ui::WindowController {
public:
  // StartButton joins the event. NextButton opens it, and is visible once the player has joined.
  RequiredRef<Lib::Ui::Comp::CButton> StartButton, NextButton, CloseButton;
  RequiredRef<Engine::Label> NameText, TimeText, DescText;
  RequiredRef<Banner> MainImage;
  FIELDS_WITH_BASE(WindowController, StartButton, NextButton, CloseButton, NameText, TimeText, DescText, MainImage)

  using WindowController::Init;
  void Init(const std::any& param) override;  // Expects an EventModelPtr.
  void Created() override;

private:
  Engine::Coroutine UpdateEverySecond();
  void ShowState();
  void HandleStartClick();
  void HandleNextClick();

  EventModelPtr eventModel;
};

}  // namespace App::Ui
