#include "ui_common/button_lock.h"

#include <algorithm>

#include "ui/ui_manager.h"

namespace App::Ui {

namespace {

bool IsDescendantOf(const Engine::Component& component, const Ref<Engine::Object>& ancestor) {
  if (!ancestor) return false;
  for (const Engine::Object* object = component.Owner(); object; object = object->Parent().Get()) {
    if (object == ancestor.Get()) return true;
  }
  return false;
}

// Returns all buttons on the screen, including hidden ones, because these may appear while the buttons are disabled.
// Ignores the buttons of closed windows, which stay in memory to be reused.
std::vector<Ref<Lib::Ui::Comp::CButton>> FindScreenButtons() {
  std::vector<Ref<Lib::Ui::Comp::CButton>> buttons;
  Ref<Lib::Ui::UiManager> manager = Lib::Ui::UiManager::Current();
  if (!manager || !manager->SceneCanvas) return buttons;
  for (Lib::Ui::Comp::CButton* button : Lib::Ui::Comp::CButton::All()) {
    bool isOnCanvas = bool(button->Owner()->FindInParents<Lib::Ui::Comp::SceneCanvas>());
    if (!isOnCanvas || IsDescendantOf(*button, manager->SceneCanvas->Cache)) continue;
    Ref<Lib::Ui::WindowController> window = button->Owner()->FindInParents<Lib::Ui::WindowController>();
    bool isInClosedWindow = window && std::ranges::count(manager->WindowManager.Windows(), window) == 0;
    if (!isInClosedWindow) buttons.emplace_back(button);
  }
  return buttons;
}

}  // namespace

void EnableAllButtons::Perform() {
  if (enabled) {
    for (const Ref<Lib::Ui::Comp::CButton>& button : disabledButtons ? *disabledButtons : FindScreenButtons()) {
      if (button) button->SetInteractable(true);
    }
    return;
  }
  disabledButtons.emplace();
  for (const Ref<Lib::Ui::Comp::CButton>& button : FindScreenButtons()) {
    bool closesMessage = button->Owner()->Name == "BtnMessageOk";  // The player has to be able to close messages.
    if (closesMessage || !button->IsInteractable()) continue;
    button->SetInteractable(false);
    disabledButtons->push_back(button);
  }
}

}  // namespace App::Ui
