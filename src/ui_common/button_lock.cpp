#include "ui_common/button_lock.h"

#include <algorithm>

#include "ui/ui_manager.h"

namespace App::Ui {

namespace {

bool IsDescendantOf(const Engine::Component& component, const Ref<Engine::Object>& ancestor) {
  const Engine::Object* object = component.Owner();
  while (object && object != ancestor.Get()) object = object->Parent().Get();
  return object && ancestor;
}

// Returns all buttons on the screen, including hidden ones, because these may appear while the buttons are disabled.
// Ignores closed windows that are kept for later.
std::vector<Ref<Lib::Ui::Comp::CButton>> FindScreenButtons() {
  std::vector<Ref<Lib::Ui::Comp::CButton>> found;
  Ref<Lib::Ui::UiManager> manager = Lib::Ui::UiManager::Current();
  if (!manager || !manager->SceneCanvas) return found;
  for (Lib::Ui::Comp::CButton* button : Lib::Ui::Comp::CButton::All()) {
    if (!button->Owner()->FindInParents<Lib::Ui::Comp::SceneCanvas>() ||
        IsDescendantOf(*button, manager->SceneCanvas->Cache))
      continue;
    Ref<Lib::Ui::WindowController> window = button->Owner()->FindInParents<Lib::Ui::WindowController>();
    if (!window || std::ranges::count(manager->WindowManager.Windows(), window)) found.emplace_back(button);
  }
  return found;
}

}  // namespace

void EnableAllButtons::Perform() {
  if (enabled) {
    for (const Ref<Lib::Ui::Comp::CButton>& button : locked ? *locked : FindScreenButtons()) {
      if (button) button->SetInteractable(true);
    }
    return;
  }
  locked.emplace();
  for (const Ref<Lib::Ui::Comp::CButton>& button : FindScreenButtons()) {
    if (button->Owner()->Name == "BtnMessageOk" || !button->IsInteractable()) continue;
    button->SetInteractable(false);
    locked->push_back(button);
  }
}

}  // namespace App::Ui
