#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/canvas/button.h"
#include "ui/instance_tracker.h"

namespace Lib::Ui::Comp {

// The standard button. Sends UI events with its object's name when it is clicked or when SetEnabled or SetInteractable
// changes its state, so that tutorials, sounds and screens can react.
class CButton : public Engine::Button, public InstanceTracker<CButton> {
public:
  ::Event<> OnPointerDownAction;
  ::Event<> OnPointerUpAction;
  // If true, the device's back key triggers Clicked, but sends no UI event. Only works while the button is part of the
  // active screen (UiManager::IsComponentActive).
  bool BackKeyClick = false;
  bool BackKeyInTutorial = false;  // The back key also works during a tutorial.
  FIELDS_WITH_BASE(Engine::Button, BackKeyClick, BackKeyInTutorial)

  void SetEnabled(bool enabled);
  void SetInteractable(bool interactable) override;
  void SetName(const std::string& newName);  // Renames the object. Its click sound (ActionSound) keeps working.

  void GreyUnless(bool isAvailable, bool darken = false);  // Greys out the button if `isAvailable` is false.

  // Applies a material to all of the button's images, except those named in `ignoreNames`. Null restores the default
  // material.
  void SetGrayscale(Engine::Mesh::MaterialRef material, bool darken = false,
                    const std::vector<std::string>& ignoreNames = {});

  void Created() override;
  void Destroyed() override { UnregisterInstance(); }
  void OnPointerDown(const Engine::PointerEvent& event) override;
  void OnPointerUp(const Engine::PointerEvent& event) override;
  void OnPointerClick(const Engine::PointerEvent& event) override;

private:
  void ShowSprite(Ref<const Engine::Sprite> sprite);

  Ref<const Engine::Sprite> defaultSprite;
  std::vector<Color> defaultImgColors;
};

// A back or close button, which also reacts to the device's back key.
class CBackButton final : public CButton {
public:
  void Created() override {
    CButton::Created();
    BackKeyClick = true;
  }
};

}  // namespace Lib::Ui::Comp
