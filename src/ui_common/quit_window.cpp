#include "ui_common/quit_window.h"

#include "engine/core/world.h"
#include "engine/system/device.h"
#include "ui/ui_manager.h"

namespace App::Ui {

void LeaveGame() {
  if (Engine::Device.System().starts_with("Android")) Engine::Device.GoToBackground();
  else Engine::World::Current().Quit();
}

void QuitController::Created() {
  WindowController::Created();
  BtnOK->Clicked.Add<&QuitController::QuitApplication>(this);
  BtnCancel->Clicked.Add<&QuitController::Cancel>(this);
  BtnCancel->BackKeyClick = true;
}

void QuitController::QuitApplication() {
  // On Android, the game stays in the background. This window shouldn't still be open when the player returns.
  constexpr bool immediately = true;
  Context->WindowManager->CloseWindow(Name(), immediately);
  LeaveGame();
}

void QuitController::Cancel() { Context->WindowManager->CloseWindow(Name()); }

}  // namespace App::Ui
