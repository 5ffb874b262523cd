#pragma once

#include "ui/controller.h"

namespace Lib::Ui {

// The view of a scene's UI, which complements the scene's world: for example the HUD of a battle. Fills the bottom
// panel of the screen while the scene is active.
class UiSceneView : public Component {
public:
  void SetParent(Ref<Engine::Object> panel) override;
};

// The controller of a scene's UI. LeaveScene is called when the scene is left.
class UiSceneController : public Controller {
public:
  Ref<UiSceneView> View;
  void Created() override { View = Get<UiSceneView>(); }  // Overrides have to call this.
  virtual void LeaveScene() {}
};

}  // namespace Lib::Ui
