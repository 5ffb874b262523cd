/*
 * Attaches optional behaviour to objects. AnimatorCulling reacts to events of its body, whereas
 * Icon and VisibilityNotifier do their work in LateFrame.
 */
#include "figure/unit_addons.h"

#include <algorithm>

#include "figure/defs.h"

namespace App::Vis {

using Engine::Include;
using Engine::Object;

void AnimatorCulling::Add(Visual& visual) {
  if (visual.GetAddon<AnimatorCulling>()) return;
  Ref<AnimatorCulling> addon = visual.Owner()->Add<AnimatorCulling>();
  addon->visual = &visual;
  visual.InsertAddon(addon);
  // Visual::SetAnimationState stores the new trigger in the body before it raises this event, so
  // Update already sees it.
  visual.AnimatorTriggerAction.Add(addon.Get(), [addon](Visual&, const std::string&) { addon->Update(); });
  visual.BecameVisibleAction.Add(addon.Get(), [addon](Visual&) { addon->SetVisible(true); });
  visual.BecameInvisibleAction.Add(addon.Get(), [addon](Visual&) { addon->SetVisible(false); });
}

void AnimatorCulling::SetVisible(bool newIsVisible) {
  isVisible = newIsVisible;
  Update();
}

void AnimatorCulling::Update() {
  const std::string& trigger = visual->AnimatorTrigger;
  bool isStandingOrWalking = trigger == Defs::Triggers::Idle || trigger == Defs::Triggers::Move;
  // Outside the view, only Idle and Move are stopped. An attack or a death, for example, keeps
  // playing.
  visual->AnimatorWrapper.SetEnabled(isVisible || !isStandingOrWalking);
}

bool Icon::Add(Visual& visual) {
  if (visual.GetAddon<Icon>()) return false;
  Ref<Icon> addon = Object::New("iconContainer", visual.Owner())->Add<Icon>();
  // Null if the body has no such point, in which case Set does nothing.
  addon->attachmentPoint = visual.Poi("icon");
  visual.InsertAddon(addon);
  return true;
}

void Icon::Set(Ref<Object> newIcon) {
  if (!attachmentPoint) return;
  newIcon->SetParent(attachmentPoint, Engine::KeepTransform::Local);
  newIcon->SetLocalPosition({});
  newIcon->SetLocalScale({1, 1, 1});
  icon = newIcon;
}

void Icon::Remove() {
  if (icon) icon->Destroy();
}

void Icon::LateFrame() {
  // Undoes the rotation that the icon inherits from the attachment point as the body moves.
  if (icon) icon->SetRotation(0);
}

void VisibilityNotifier::Created() { parts = Owner()->FindAllInChildren<Engine::Renderer>(Include::Inactive); }

void VisibilityNotifier::LateFrame() {
  // Null references count as visible, and so does an empty list: an object without renderers sends
  // OnBecomeVisible in its first LateFrame.
  bool areAllVisible =
      std::ranges::all_of(parts, [](const Ref<Engine::Renderer>& part) { return !part || part->IsVisible(); });
  if (areAllVisible == isVisible) return;
  isVisible = areAllVisible;
  (areAllVisible ? OnBecomeVisible : OnBecomeInvisible)(*this);
}

}  // namespace App::Vis
