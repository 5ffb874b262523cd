/*
 * Adds UI events, pressed sprites and greying to the engine's button. State changes and clicks are
 * sent under the owning object's name, which is what listeners match against. The sprite and the
 * image colours are remembered before they are altered, so that a release or a later call without
 * darkening can put them back.
 */
#include "ui/button.h"

#include <algorithm>

#include "ui/actions.h"
#include "ui/event.h"
#include "ui/resource_lists.h"
#include "ui/ui_manager.h"

namespace Lib::Ui::Comp {

using Evt::Event;
using Evt::Types;

static const char* BoolText(bool value) { return value ? "True" : "False"; }

void CButton::Created() {
  RegisterInstance();
  if (Ref<Engine::Image> image = Get<Engine::Image>()) defaultSprite = image->GetSprite();
}

void CButton::SetEnabled(bool enabled) {
  // An unchanged state sends no event, so listeners hear about real changes only.
  if (enabled == IsEnabled()) return;
  Component::SetEnabled(enabled);
  Event{Types::ChangeEnabled, Owner()->Name, BoolText(enabled)}.Send();
}

void CButton::SetInteractable(bool interactable) {
  if (interactable == IsInteractable()) return;
  Button::SetInteractable(interactable);
  Event{Types::ChangeInteractable, Owner()->Name, BoolText(interactable)}.Send();
}

void CButton::SetName(const std::string& newName) {
  Owner()->Name = newName;
  // The sound runs only when the event's parameter equals its Param, and clicks are sent with the
  // object's name, so both must change together.
  if (Ref<Action::ActionSound> sound = Get<Action::ActionSound>()) sound->Param = newName;
}

void CButton::GreyUnless(bool isAvailable, bool darken) {
  SetGrayscale(isAvailable ? nullptr : UiManager::Current()->Resources->GetSharedMaterial("UiGrayscale"),
               darken && !isAvailable);
}

void CButton::SetGrayscale(Engine::Mesh::MaterialRef material, bool darken,
                           const std::vector<std::string>& ignoreNames) {
  std::vector<Ref<Engine::Image>> images = Owner()->FindAllInChildren<Engine::Image>(Engine::Include::Inactive);
  std::erase_if(images, [&](const auto& image) {
    return std::ranges::find(ignoreNames, image->Owner()->Name) != ignoreNames.end();
  });
  // Store the original colours on the first call, and again if images have been added or removed.
  if (defaultImgColors.size() != images.size()) {
    defaultImgColors.clear();
    for (const auto& image : images) defaultImgColors.push_back(image->Color);
  }
  constexpr float darkness = 120 / 255.f;
  for (size_t i = 0; i < images.size(); i++) {
    images[i]->SetMaterial(material);
    // Darkening keeps the image's current alpha: a white image at alpha 0.5 becomes dark grey at
    // 0.5. The original colours are matched by index, so they rely on the images being found in
    // the same order each time.
    images[i]->Color = darken ? Color{darkness, darkness, darkness, images[i]->Color.a} : defaultImgColors[i];
  }
}

void CButton::ShowSprite(Ref<const Engine::Sprite> sprite) {
  // Press and release both pass this check, so the default sprite is only put back on buttons that
  // have a pressed sprite to show.
  if (Look != Engine::ButtonFeedback::Animation || !PressedSprite) return;
  if (Ref<Engine::Image> image = Get<Engine::Image>()) image->SetSprite(sprite);
}

void CButton::OnPointerDown(const Engine::PointerEvent& event) {
  Button::OnPointerDown(event);
  if (!IsInteractable()) return;
  ShowSprite(PressedSprite);
  OnPointerDownAction();
}

void CButton::OnPointerUp(const Engine::PointerEvent& event) {
  Button::OnPointerUp(event);
  if (!IsInteractable()) return;
  ShowSprite(defaultSprite);
  OnPointerUpAction();
}

// Sends a UI event for the click, unless a Clicked handler has made the button non-interactable.
void CButton::OnPointerClick(const Engine::PointerEvent& event) {
  Button::OnPointerClick(event);
  if (IsInteractable()) Event{Types::Click, Owner()->Name}.Send();
}

}  // namespace Lib::Ui::Comp
