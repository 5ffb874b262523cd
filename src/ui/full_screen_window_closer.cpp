#include "ui/full_screen_window_closer.h"

#include "engine/canvas/rectangle.h"
#include "engine/core/world.h"
#include "ui/ui_manager.h"

namespace Lib::Ui {

void FullScreenWindowCloser::Created() {
  Ref<Engine::Object> panel = Find("Panel");
  if (!panel) return;
  Ref<Engine::Object> made = Engine::Instantiate(Engine::World::Current().Templates.Load("Prefabs/Lib/Ui/Components/FullscreenCloser"), Owner());
  made->SetSiblingIndex(panel->SiblingIndex());
  made->GetOrAdd<Engine::Rectangle>()->Fill({-1500, -1500, -1500, -1500});
  button = made->Get<Comp::CButton>();
  button->Clicked.Add<&FullScreenWindowCloser::OnTap>(this);
}

void FullScreenWindowCloser::Enabled() {
  if (button) button->SetEnabled(true);
}
void FullScreenWindowCloser::Disabled() {
  if (button) button->SetEnabled(false);
}

void FullScreenWindowCloser::OnTap() {
  if (OnClick) OnClick();
  else UiManager::Current()->WindowManager.CloseWindow(Owner()->Name);
}

}  // namespace Lib::Ui
