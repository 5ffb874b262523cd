#include "kit/closes_window.h"

#include "engine/canvas/canvas.h"
#include "engine/core/routine.h"
#include "ui/button.h"
#include "ui/ui_manager.h"

namespace App::Ui {

static Engine::Routine WaitAndClose(Ref<Lib::Ui::WindowController> window) {
  Ref<Engine::Canvas> canvas = window->Get<Engine::Canvas>();
  co_await Engine::Until([canvas] { return canvas->IsEnabled(); });
  window->Context->WindowManager->CloseWindow(window->Name());
}

void CloseOnceSeen(Lib::Ui::WindowController& window) {
  if (window.Get<Engine::Canvas>()->IsEnabled()) window.Context->WindowManager->CloseWindow(window.Name());
  else Engine::Run(&window, WaitAndClose(&window));
}

void ClosesWindow::Created() { Get<Engine::Button>()->Clicked.Add<&ClosesWindow::Close>(this); }

void ClosesWindow::Close() {
  Ref<Lib::Ui::WindowController> window = Owner()->GetAbove<Lib::Ui::WindowController>();
  if (window && window->Context) window->Context->WindowManager->CloseWindow(window->Name());
}

}  // namespace App::Ui
