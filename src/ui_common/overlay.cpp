/*
 * Raises an object above its page, both in drawing order and in touch priority.
 */
#include "ui_common/overlay.h"

#include "engine/core/input.h"
#include "ui/ui_manager.h"

namespace App::Ui {

void MakeOverlay(Engine::Object& object) {
  constexpr int orderOffset = 100;
  object.Get<Engine::Rectangle>()->Fill();
  Ref<Engine::Canvas> parentCanvas = object.FindInParents<Engine::Canvas>(Engine::From::Parent);
  Ref<Engine::Canvas> canvas = Lib::Ui::UiManager::InsertCanvas(object);
  // If the parent's sorting canvas has order 20, the overlay gets 120. Without a parent canvas, it
  // gets 100.
  canvas->Order = (parentCanvas ? parentCanvas->SortingCanvas()->Order : 0) + orderOffset;
  object.Get<Engine::Raycaster>()->SetPriority(canvas->Order);
  Engine::Input.DebounceTaps();
}

}  // namespace App::Ui
