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
    if (!windows.IsOpen(window)) return;  // Another way to the shop has closed it.
    windows.SetWindowActive(window, true);
    UiUtils::AcquireHud();
    Engine::Input.DebounceCostlyTaps();  // What they came for may lie right under the price that they tapped.
  };
  return flow;
}

}  // namespace App::Ui
