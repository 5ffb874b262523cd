#include "menu/pve_content_landing.h"

#include "events/game_events_controller.h"
#include "ui/ui_manager.h"

namespace App::Ui {

void PveContentLandingController::Load() {
  View->InitQuitButton(
      [this] { Context->UiManager->GetController<Lib::Ui::MainFrameController>()->SetButtonActive("Landing"); });
  Refresh();
}

// Selects the map's button, because this section can also be opened from a chapter on the home page.
void PveContentLandingController::Open() {
  auto frame = Context->UiManager->GetController<Lib::Ui::MainFrameController>();
  if (Ref<Lib::Ui::MainFrameButton> map = frame->View->FindButton("Battle")) frame->View->Select(*map);
  else frame->DeselectButtons();
}

void PveContentLandingController::Refresh() {
  Context->GameEventsController->Init();  // Rereads the news from the player's inbox.
  PveContentController::Refresh();
}

}  // namespace App::Ui
