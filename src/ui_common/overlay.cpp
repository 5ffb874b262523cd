#include "ui_common/overlay.h"

#include "engine/core/input.h"
#include "ui/ui_manager.h"

namespace App::Ui {

void MakeOverlay(Engine::Object& object) {
  constexpr int above = 100;
  object.Get<Engine::Rectangle>()->Fill();
  Ref<Engine::Canvas> around = object.FindInParents<Engine::Canvas>(Engine::From::Parent);
  Ref<Engine::Canvas> canvas = Lib::Ui::UiManager::InsertCanvas(object);
  canvas->Order = (around ? around->SortingCanvas()->Order : 0) + above;
  object.Get<Engine::Raycaster>()->SetPriority(canvas->Order);
  Engine::Input.DebounceTaps();
}

}  // namespace App::Ui
