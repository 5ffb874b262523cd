#pragma once

#include "base/event.h"
#include "engine/canvas/image.h"
#include "engine/canvas/pointer.h"

namespace Engine {

// How a button reacts to touches.
enum class ButtonFeedback {
  Block,      // A box moves down when pressed, and is grey while the button can't be pressed. Sprites don't change.
  Animation,  // Animated by game code, which may also show the PressedSprite.
  None,
};
ENUM_NAMES(ButtonFeedback, Block, Animation, None)

// A UI button. Raises Clicked when it is tapped.
class Button : public Component, public PressTarget {
public:
  Event<> Clicked;  // To replace all handlers, call Clear first.
  ButtonFeedback Look = ButtonFeedback::Block;
  Ref<const Sprite> PressedSprite;

  virtual bool IsInteractable() const { return isInteractable; }
  virtual void SetInteractable(bool newValue);
  void Click();  // Raises Clicked, just like a tap. No-op if the button can't be pressed.

  FIELDS(Named("Interactable", isInteractable), Look, PressedSprite)

  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent& event) override;
  void OnPointerClick(const PointerEvent& event) override;
  void Enabled() override { UpdateLook(); }
  void Disabled() override;
  void FieldsChanged() override { UpdateLook(); }

private:
  void UpdateLook();

  bool isInteractable = true;
  bool isPressed = false;
};

// A switch that is toggled by clicking it. Checkmark is visible while it is on.
class Toggle final : public Component, public PressTarget {
public:
  Event<bool> Changed;  // Sent only if the value has changed.
  Ref<Object> Checkmark;
  bool IsInteractable = true;

  bool IsSwitchedOn() const { return isSwitchedOn; }
  void Switch(bool isOn);

  FIELDS(Named("Value", isSwitchedOn), Checkmark, Named("Interactable", IsInteractable))

  void OnPointerClick(const PointerEvent& event) override;
  void Created() override { UpdateLook(); }
  void FieldsChanged() override { UpdateLook(); }

private:
  void UpdateLook();
  bool isSwitchedOn = false;
};

}  // namespace Engine
