#include "menu/pve_content_landing.h"

#include "events/game_events_controller.h"
#include "ui/ui_manager.h"

namespace App::Ui {

void PveContentLandingController::Load() {
  View->InitQuitButton(
      [this] { Context->UiManager->GetController<Lib::Ui::MainFrameController>()->SetButtonActive("Landing"); });
  Refresh();
}

// A chapter leads here as well as the bar does.
void PveContentLandingController::Open() {
  auto frame = Context->UiManager->GetController<Lib::Ui::MainFrameController>();
  if (Ref<Lib::Ui::MainFrameButton> map = frame->View->FindButton("Battle")) frame->View->Select(*map);
  else frame->DeselectButtons();
}

void PveContentLandingController::Refresh() {
  Context->GameEventsController->Init();
  PveContentController::Refresh();
}

}  // namespace App::Ui
