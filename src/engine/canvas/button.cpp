#include "engine/canvas/button.h"

#include "engine/core/object.h"

namespace Engine {

void Button::SetInteractable(bool newValue) {
  if (isInteractable == newValue) return;
  isInteractable = newValue;
  Show();
}

void Button::Click() {
  if (IsEnabledInScene() && IsInteractable()) Clicked();
}

void Button::OnPointerDown(const PointerEvent&) {
  isPressed = IsInteractable();
  Show();
}

void Button::OnPointerUp(const PointerEvent&) {
  isPressed = false;
  Show();
}

void Button::OnPointerClick(const PointerEvent&) { Click(); }

void Button::Disabled() {
  isPressed = false;
  Show();
}

void Button::Show() {
  Ref<Image> image = Get<Image>();
  if (Look == ButtonFeedback::Block && image) {
    Image::State state = isPressed ? Image::State::Pressed : Image::State::Normal;
    image->SetState(isInteractable ? state : Image::State::Locked);
    if (Ref<Rectangle> rect = Get<Rectangle>()) rect->SetContentShift({0, -image->PressDepth()});
  }
}

void Toggle::Switch(bool on) {
  if (isSwitchedOn == on) return;
  isSwitchedOn = on;
  Show();
  Changed(on);
}

void Toggle::OnPointerClick(const PointerEvent&) {
  if (IsEnabledInScene() && IsInteractable) Switch(!isSwitchedOn);
}

void Toggle::Show() {
  if (Checkmark) Checkmark->SetActive(isSwitchedOn);
}

}  // namespace Engine
