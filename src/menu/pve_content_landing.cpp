#include "menu/pve_content_landing.h"

#include "events/game_events_controller.h"
#include "ui/ui_manager.h"

namespace App::Ui {

void PveContentLandingController::Load() {
  View->InitQuitButton(
      [this] { Context->UiManager->GetController<Lib::Ui::MainFrameController>()->SetButtonActive("Landing"); });
  Refresh();
}

// No way of the bar leads here.
void PveContentLandingController::Open() {
  auto frame = Context->UiManager->GetController<Lib::Ui::MainFrameController>();
  if (Ref<Lib::Ui::MainFrameButton> selected = frame->View->SelectedButton()) selected->Select(false);
}

void PveContentLandingController::Refresh() {
  Context->GameEventsController->Init();
  PveContentController::Refresh();
}

}  // namespace App::Ui
