/*
 * Turns pointer events into clicks and switches. The methods here that change a flag then call
 * UpdateLook, which derives the look from the current flags alone and so can be called at any
 * time. Toggle sends Changed last, so handlers already see the new value and checkmark.
 */
#include "engine/canvas/button.h"

#include "engine/core/object.h"

namespace Engine {

void Button::SetInteractable(bool newValue) {
  if (isInteractable == newValue) return;
  isInteractable = newValue;
  UpdateLook();
}

void Button::Click() {
  if (IsEnabledInScene() && IsInteractable()) Clicked();
}

void Button::OnPointerDown(const PointerEvent&) {
  isPressed = IsInteractable();
  UpdateLook();
}

void Button::OnPointerUp(const PointerEvent&) {
  isPressed = false;
  UpdateLook();
}

void Button::OnPointerClick(const PointerEvent&) { Click(); }

void Button::Disabled() {
  // Enabled doesn't reset this flag, so without this a button disabled during a press would look
  // pressed when it comes back.
  isPressed = false;
  UpdateLook();
}

void Button::UpdateLook() {
  Ref<Image> image = Get<Image>();
  if (Look == ButtonFeedback::Block && image) {
    Image::State state = isPressed ? Image::State::Pressed : Image::State::Normal;
    // Locked wins over Pressed.
    image->SetState(isInteractable ? state : Image::State::Locked);
    // The text and the icon move down together with the face of the button.
    if (Ref<Rectangle> rect = Get<Rectangle>()) rect->SetContentShift({0, -image->PressDepth()});
  }
}

void Toggle::Switch(bool isOn) {
  if (isSwitchedOn == isOn) return;
  isSwitchedOn = isOn;
  UpdateLook();
  Changed(isOn);
}

void Toggle::OnPointerClick(const PointerEvent&) {
  if (IsEnabledInScene() && IsInteractable) Switch(!isSwitchedOn);
}

void Toggle::UpdateLook() {
  if (Checkmark) Checkmark->SetActive(isSwitchedOn);
}

}  // namespace Engine
