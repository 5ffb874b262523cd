#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/canvas/button.h"
#include "ui/instance_tracker.h"

namespace Lib::Ui::Comp {

// The button of every screen. It tells all who listen when it is pressed, switched or locked, under its object's name:
// that is how lessons, sounds and screens follow the player.
class CButton : public Engine::Button, public InstanceTracker<CButton> {
public:
  ::Event<> OnPointerDownAction;
  ::Event<> OnPointerUpAction;
  bool BackKeyClick = false;       // The device's back key presses it, when it lies where the player is busy...
  bool BackKeyInTutorial = false;  // ... also during a lesson.
  FIELDS_WITH_BASE(Engine::Button, BackKeyClick, BackKeyInTutorial)

  void SetEnabled(bool to);
  void SetInteractable(bool to) override;
  void SetName(const std::string& newName);  // Sounds that follow its clicks go with it.

  void GreyUnless(bool can, bool darken = false);

  // Greys all pictures on it, but for those with these names, and none gives them back their colours.
  void SetGrayscale(Engine::Mesh::MaterialRef material, bool darken = false,
                    const std::vector<std::string>& ignoreNames = {});

  void Created() override;
  void Destroyed() override { UnregisterInstance(); }
  void OnPointerDown(const Engine::PointerEvent& event) override;
  void OnPointerUp(const Engine::PointerEvent& event) override;
  void OnPointerClick(const Engine::PointerEvent& event) override;

private:
  void ShowPicture(Ref<const Engine::Sprite> sprite);

  Ref<const Engine::Sprite> defaultSprite;
  std::vector<Color> defaultImgColors;
};

// A back or close button: the back key is always for it.
class CBackButton final : public CButton {
public:
  void Created() override {
    CButton::Created();
    BackKeyClick = true;
  }
};

}  // namespace Lib::Ui::Comp
