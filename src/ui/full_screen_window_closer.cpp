#include "ui/full_screen_window_closer.h"

#include "engine/canvas/rectangle.h"
#include "res/resource_manager.h"
#include "ui/ui_manager.h"

namespace Lib::Ui {

void FullScreenWindowCloser::Created() {
  Ref<Engine::Object> panel = Find("Panel");
  if (!panel) return;
  Ref<Engine::Object> closer =
      Res::ResourceManager::Current()->Instantiate("Prefabs/Lib/Ui/Components/FullscreenCloser");
  closer->SetParent(Owner());
  closer->SetSiblingIndex(panel->SiblingIndex());
  constexpr float margin = -1500;  // Negative, so that the closer covers the whole screen, even if the window is small.
  closer->GetOrAdd<Engine::Rectangle>()->Fill({margin, margin, margin, margin});
  button = closer->Get<Comp::CButton>();
  button->Clicked.Add<&FullScreenWindowCloser::OnTap>(this);
}

void FullScreenWindowCloser::Enabled() {
  if (button) button->Owner()->SetActive(true);
}
void FullScreenWindowCloser::Disabled() {
  if (button) button->Owner()->SetActive(false);
}

void FullScreenWindowCloser::OnTap() {
  if (OnClick) OnClick();
  else UiManager::Current()->WindowManager.CloseWindow(Owner()->Name);
}

}  // namespace Lib::Ui
