#pragma once

#include "ui/controller.h"

namespace Lib::Ui {

// What a scene shows besides its world: the HUD of a battle, the frame of the map. It fills the screen's bottom panel
// from entering the scene to leaving it.
class UiSceneView : public Component {
public:
  void SetParent(Ref<Engine::Object> panel) override;
};

// Leads that UI: a scene tells it when it is left.
class UiSceneController : public Controller {
public:
  Ref<UiSceneView> View;
  void Created() override { View = Get<UiSceneView>(); }  // Overriders call this.
  virtual void LeaveScene() {}
};

}  // namespace Lib::Ui
