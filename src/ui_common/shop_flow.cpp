#include "ui_common/shop_flow.h"

#include "engine/core/input.h"
#include "ui/ui_manager.h"
#include "ui_common/ui_utils.h"

namespace App::Ui {

std::shared_ptr<NotEnoughResFlow> NotEnoughResFlow::BackTo(const std::string& window) {
  Lib::Ui::WindowManager& windows = Lib::Ui::UiManager::Current()->WindowManager;
  auto flow = std::make_shared<NotEnoughResFlow>();
  flow->OpenFromWindows = {window};
  flow->OnClose = [&windows, window] { windows.CloseWindow(window); };
  flow->OnSuccess = [&windows, window] {
    if (!windows.IsOpen(window)) return;  // It was closed in the meantime, for example with the back key.
    windows.SetWindowActive(window, true);
    UiUtils::AcquireHud();
    // Ignore the second tap of a double tap: the window may have a buy button where the player has just tapped.
    Engine::Input.DebounceCostlyTaps();
  };
  return flow;
}

}  // namespace App::Ui
