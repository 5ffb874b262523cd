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
  using Button = Ref<Lib::Ui::Comp::CButton>;
  Button StartButton, NextButton, CloseButton;  // To join, and to go on for who has joined.
  Ref<Engine::Label> NameText, TimeText, DescText;
  Ref<Banner> MainImage;
  FIELDS_AFTER(WindowController, Required(StartButton), Required(NextButton), Required(CloseButton), Required(NameText),
               Required(TimeText), Required(DescText), Required(MainImage))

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
