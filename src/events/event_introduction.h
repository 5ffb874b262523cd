#pragma once

#include "engine/canvas/label.h"
#include "engine/core/coroutine.h"
#include "inbox/banner.h"
#include "progress/event_model.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// "EventIntroductionWindow", the door to a live event: what it is about, and the one step that the player can take
// there.
class EventIntroductionController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Lib::Ui::Comp::CButton> StartButton, NextButton,
      CloseButton;  // To join, and to go on for who has joined.
  RequiredRef<Engine::Label> NameText, TimeText, DescText;
  RequiredRef<Banner> MainImage;
  FIELDS_WITH_BASE(WindowController, StartButton, NextButton, CloseButton, NameText, TimeText, DescText, MainImage)

  using WindowController::Init;
  void Init(const std::any& param) override;  // An EventModelPtr.
  void Created() override;

private:
  Engine::Coroutine Tick();
  void ShowState();
  void HandleStartClick();
  void HandleNextClick();

  EventModelPtr eventModel;
};

}  // namespace App::Ui
