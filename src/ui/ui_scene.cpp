/*
 * Stretches a scene's view over its parent whenever it is attached.
 */
#include "ui/ui_scene.h"

#include "engine/canvas/rectangle.h"

namespace Lib::Ui {

void UiSceneView::SetParent(Ref<Engine::Object> panel) {
  Component::SetParent(panel);
  Owner()->GetOrAdd<Engine::Rectangle>()->Fill();
}

}  // namespace Lib::Ui
