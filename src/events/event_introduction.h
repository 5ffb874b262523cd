#pragma once

#include "engine/canvas/label.h"
#include "engine/core/routine.h"
#include "inbox/banner.h"
#include "progress/event_model.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// "EventIntroductionWindow", the door to a live event: what it is about, and the one step that the player can take
// there.
class EventIntroductionController final : public Lib::Ui::WindowController {
public:
  Must<Lib::Ui::Comp::CButton> StartButton, NextButton, CloseButton;  // To join, and to go on for who has joined.
  Must<Engine::Label> NameText, TimeText, DescText;
  Must<Banner> MainImage;
  FIELDS_AFTER(WindowController, StartButton, NextButton, CloseButton, NameText, TimeText, DescText, MainImage)

  using WindowController::Init;
  void Init(const std::any& param) override;  // An EventModelPtr.
  void Created() override;

private:
  Engine::Routine Tick();
  void ShowState();
  void HandleStartClick();
  void HandleNextClick();

  EventModelPtr eventModel;
};

}  // namespace App::Ui
