#pragma once

#include "base/event.h"
#include "engine/canvas/image.h"
#include "engine/canvas/pointer.h"

namespace Engine {

// How a button shows what is done with it.
enum class ButtonFeedback {
  Block,      // It sinks with all that lies on it, and is grey when it can't be pressed.
  Animation,  // Game code shows it, maybe with the PressedSprite.
  None,
};
ENUM_NAMES(ButtonFeedback, Block, Animation, None)

// Whatever can be pressed.
class Button : public Component, public PressTarget {
public:
  Event<> Clicked;  // Clear it to replace all listeners.
  ButtonFeedback Look = ButtonFeedback::Block;
  Ref<const Sprite> PressedSprite;

  virtual bool IsInteractable() const { return isInteractable; }
  virtual void SetInteractable(bool to);
  void Click();  // As a tap would, if it can be pressed.

  FIELDS(Named("Interactable", isInteractable), Look, PressedSprite)

  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent& event) override;
  void OnPointerClick(const PointerEvent& event) override;
  void Enabled() override { Show(); }
  void Disabled() override;
  void FieldsChanged() override { Show(); }

private:
  void Show();

  bool isInteractable = true;
  bool isPressed = false;
};

// A switch: every click turns it on or off. Its descendant "Checkmark" is shown while it is on.
class Toggle final : public Component, public PressTarget {
public:
  Event<bool> Changed;  // Only when it did.
  Ref<Object> Checkmark;
  bool IsInteractable = true;

  bool IsSwitchedOn() const { return isSwitchedOn; }
  void Switch(bool on);

  FIELDS(Named("Value", isSwitchedOn), Checkmark, Named("Interactable", IsInteractable))

  void OnPointerClick(const PointerEvent& event) override;
  void Created() override { Show(); }
  void FieldsChanged() override { Show(); }

private:
  void Show();
  bool isSwitchedOn = false;
};

}  // namespace Engine
