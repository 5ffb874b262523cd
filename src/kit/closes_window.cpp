#include "kit/closes_window.h"

#include "ui/button.h"
#include "ui/ui_manager.h"

namespace App::Ui {

void ClosesWindow::Created() { Get<Engine::Button>()->Clicked.Add<&ClosesWindow::Close>(this); }

void ClosesWindow::Close() {
  Ref<Lib::Ui::WindowController> window = Owner()->GetAbove<Lib::Ui::WindowController>();
  if (window && window->Context) window->Context->WindowManager->CloseWindow(window->Name());
}

}  // namespace App::Ui
