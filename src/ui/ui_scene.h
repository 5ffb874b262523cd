#pragma once

#include "ui/controller.h"

namespace Lib::Ui {

// The view of a scene's UI, such as the battle HUD. While the scene is active, the view fills the SceneCanvas's
// BottomPanel, behind the lobby's frame and all windows.
class UiSceneView : public Component {
public:
  void SetParent(Ref<Engine::Object> panel) override;
};

// The controller of a scene's UI. LeaveScene is called when the game leaves the scene.
class UiSceneController : public Controller {
public:
  Ref<UiSceneView> View;
  void Created() override { View = Get<UiSceneView>(); }  // Overrides have to call this.
  virtual void LeaveScene() {}
};

}  // namespace Lib::Ui
