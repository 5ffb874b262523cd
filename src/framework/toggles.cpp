/*
 * Turns a boolean state into visible changes. AToggleableBehaviour stores the state and then calls
 * UpdateState, where each toggle applies it to its target or passes a state on to nested toggles.
 * Text and image toggles first decide visibility, then call ApplyStyle, whose image versions set
 * the sprite and leave the colour to their base class. Togglable stores no state and receives it
 * as an argument.
 */
#include "framework/toggles.h"

namespace Kelvar {

using Engine::Graphic;
using Engine::Image;
using Engine::Label;

void AToggleableBehaviour::SetState(bool newState) {
  state = newState;
  UpdateState();
}

void ToggleAnimator::SetState(bool newState) {
  // Must be evaluated before the base call overwrites the old state. Only a change from off to on
  // restarts the animation.
  bool shouldRestart = RestartAnimWhenTurnedOn && newState && !State();
  AToggleableBehaviour::SetState(newState);
  // Comes after the base call, which has enabled the animator through UpdateState.
  if (shouldRestart && TargetAnimator) TargetAnimator->Play(StateName);
}

void ToggleAnimator::UpdateState() {
  if (TargetAnimator) TargetAnimator->SetEnabled(State());
}

void ToggleTriggers::SetState(bool newState) {
  // Repeating a state would fire its trigger again. As the state starts as off, a first
  // SetState(false) fires nothing.
  if (newState != State()) AToggleableBehaviour::SetState(newState);
}

void ToggleTriggers::Enabled() {
  if (State()) UpdateState();
}

void ToggleTriggers::UpdateState() {
  if (TargetAnimator) TargetAnimator->Trigger(State() ? OnTrigger : OffTrigger);
}

void ToggleBehaviour::UpdateState() { TargetBehaviour->SetEnabled(State()); }

void ToggleSceneObject::UpdateState() {
  if (OnSceneObject) OnSceneObject->SetActive(State());
  if (OffSceneObject) OffSceneObject->SetActive(!State());
}

void ToggleText::UpdateState() {
  Ref<Graphic> target = Target();
  if (!target) return;
  bool isVisible = State() ? VisibleOnState : VisibleOffState;
  target->SetEnabled(isVisible);
  // A hidden graphic keeps its old style until an update shows it.
  if (isVisible) ApplyStyle(*target);
}

void ToggleText::ApplyStyle(Graphic& target) {
  if (ChangeColor) target.Color = State() ? OnStateColor : OffStateColor;
}

void ToggleImage::ApplyStyle(Graphic& target) {
  // The cast relies on Target() returning an Image in this class.
  if (ChangeSprite) static_cast<Image&>(target).SetSprite(State() ? OnSprite : OffSprite);
  ToggleText::ApplyStyle(target);
}

void ToggleTextStyle::ApplyStyle(Graphic& target) {
  const Ref<ColorStylePreset>& color = State() ? OnColor : OffColor;
  if (ChangeColor && color) target.Color = color->Color;
}

void ToggleImageStyle::ApplyStyle(Graphic& target) {
  const Ref<SpriteStylePreset>& sprite = State() ? OnSprite : OffSprite;
  if (ChangeSprite && sprite) static_cast<Image&>(target).SetSprite(sprite->Sprite);
  ToggleTextStyle::ApplyStyle(target);
}

void ToggleItems::UpdateState() {
  for (const Ref<AToggleableBehaviour>& item : Items) item->SetState(State());
}

void ToggleItemsGroup::Setup(bool on, int startIndex, int count) {
  // The range must be set first, because SetState applies it immediately.
  StartIndex = startIndex;
  Count = count;
  SetState(on);
}

void ToggleItemsGroup::UpdateState() {
  int size = int(Items.size());
  // With five items, StartIndex 1 and Count 2 give end 3, so items 1 and 2 are on. Count 0
  // switches all items off, and a range beyond the last item is cut off by the loop.
  int end = Count < 0 ? size : StartIndex + Count;
  for (int i = 0; i < size; i++) Items[size_t(i)]->SetState(i >= StartIndex && i < end);
}

void Togglable::SetState(bool on) const {
  bool isHidden = ChangeVisibility && !SetVisibleState(on ? OnStateSet : OffStateSet);
  // An object that is being hidden keeps its sprite and colour.
  if (isHidden) return;
  if (!Target) return;
  const Ref<SpriteStylePreset>& sprite = on ? OnSprite : OffSprite;
  const Ref<ColorStylePreset>& color = on ? OnColor : OffColor;
  Ref<Image> image = Target->Get<Image>();
  if (image && ChangeSprite && sprite) image->SetSprite(sprite->Sprite);
  if (!ChangeColor || !color) return;
  if (image) image->Color = color->Color;
  if (Ref<Label> label = Target->Get<Label>()) label->Color = color->Color;
}

bool Togglable::SetVisibleState(VisibilityChange change) const {
  bool isOn = change == VisibilityChange::Activate || change == VisibilityChange::Enable;
  // Counts as visible, so that SetState still applies the sprite and colour.
  if (change == VisibilityChange::Ignore) return true;
  if (!Target) return isOn;
  // Activate and Deactivate switch the whole object, Enable and Disable only its image and label.
  if (change == VisibilityChange::Activate || change == VisibilityChange::Deactivate) {
    Target->SetActive(isOn);
  } else {
    if (Ref<Image> image = Target->Get<Image>()) image->SetEnabled(isOn);
    if (Ref<Label> label = Target->Get<Label>()) label->SetEnabled(isOn);
  }
  return isOn;
}

void ToggleList::UpdateState() {
  for (const Togglable& toggle : Toggles) toggle.SetState(State());
  for (const Ref<AToggleableBehaviour>& toggle : ToggleableBehaviours) toggle->SetState(State());
}

}  // namespace Kelvar
