#include "tutorial/spotlight.h"

#include <algorithm>

#include "engine/canvas/canvas.h"
#include "engine/canvas/rectangle.h"
#include "engine/core/animator.h"
#include "engine/core/world.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/system/log.h"
#include "framework/layers.h"
#include "framework/scene_objects.h"
#include "tutorial/part.h"
#include "ui/button.h"
#include "ui/main_frame.h"
#include "ui/ui_manager.h"

namespace App::Tut {

using Engine::Object;

namespace {
constexpr int FrontOrder = 32001;  // In front of the dark overlay, which is in front of ordinary windows.
// The overlay's final opacity. The fade-in would reach 1 after 0.3 s, but stops at this value.
constexpr float Darkness = 150.0F / 255;

Ref<Object> CreateObject(const char* name) {
  return Engine::Instantiate(Engine::World::Current().Templates.Load(std::string("Prefabs/Ui/Tut/") + name));
}

// A section of the lobby still exists after the player has left it, but its canvas is disabled.
bool IsVisible(const Ref<Object>& object) {
  if (!object || !object->IsActive()) return false;
  Ref<Lib::Ui::MainFrameMiddleController> section = object->FindInParents<Lib::Ui::MainFrameMiddleController>();
  Ref<Engine::Canvas> canvas = section ? section->Get<Engine::Canvas>() : nullptr;
  return !canvas || canvas->IsEnabled();
}

// Forwards taps on the hand to the button it points at.
class TapForwarder final : public Engine::Component, public Engine::PressTarget {
public:
  Ref<Engine::Button> Target;
  void OnPointerDown(const Engine::PointerEvent& event) override { Forward(&Engine::Button::OnPointerDown, event); }
  void OnPointerUp(const Engine::PointerEvent& event) override { Forward(&Engine::Button::OnPointerUp, event); }
  void OnPointerClick(const Engine::PointerEvent& event) override { Forward(&Engine::Button::OnPointerClick, event); }

private:
  void Forward(void (Engine::Button::*handler)(const Engine::PointerEvent&), const Engine::PointerEvent& event) {
    if (Target) (Target.Get()->*handler)(event);
  }
};

void ForwardTaps(Object& hand, const Ref<Lib::Ui::Comp::CButton>& button) {
  hand.Get<Engine::IgnoreTouches>()->SetEnabled(false);
  hand.Add<Engine::Raycaster>()->SetPriority(FrontOrder);
  hand.Add<TapForwarder>()->Target = button;
}
}  // namespace

std::shared_ptr<Spotlight> Spotlight::CreateFor(Part& lesson, Options options) {
  auto spotlight = std::make_shared<Spotlight>(std::move(options));
  lesson.AddCleanup([spotlight] { spotlight->Hide(); });
  return spotlight;
}

Ref<Object> Spotlight::FindTarget() const {
  auto findObject = [&](const std::string& name) -> Ref<Object> {
    if (options.IsUI) return Lib::Ui::UiManager::Current()->SceneCanvas->Owner()->Find(name);
    return Engine::World::Current().Find(name);
  };
  if (options.ParentName.empty()) return findObject(options.Name);
  Ref<Object> parent = findObject(options.ParentName);
  return parent ? parent->Find(options.Name) : nullptr;
}

void Spotlight::Show() {
  Hide();
  target = FindTarget();
  if (!target)
    return Engine::Log(Engine::Severity::Error,
                       "a lesson can't highlight \"" + options.Name + "\": there is no such object");
  if (!IsVisible(target)) {
    target = nullptr;
    return;
  }
  touchTarget = options.TouchTarget.empty() ? target : target->Find(options.TouchTarget);
  isShown = true;
  if (options.Darkens) Darken();
  if (options.IsUI && options.ToFront) BringToFront();
  if (options.LastSibling) {
    siblingIndex = target->SiblingIndex();
    target->SetLastSibling();
  }
  ShowPointer();
  if (!options.Glow.empty()) AddGlow();
  // Disable scrolling, so that the target can't be scrolled away.
  scrollView = options.IsUI ? target->FindInParents<Engine::ScrollView>() : nullptr;
  if (scrollView && !scrollView->IsEnabled()) scrollView = nullptr;  // Otherwise, Hide would enable it.
  if (scrollView) scrollView->SetEnabled(false);
  targetWatcher = Engine::Run(Lib::Ui::UiManager::Current(), WatchTarget());
  EnableOnlyTarget();
  if (!options.WithoutMask || !touchTarget) return;
  mask = touchTarget->FindInParents<Engine::ClipMask>();  // The mask would clip the target.
  if (mask) mask->SetEnabled(false);
}

// Disables all buttons on the screen except the target's and those in messages. Sets isTargetUsed when the player taps
// one of the target's buttons.
void Spotlight::EnableOnlyTarget() {
  otherButtons = Ui::EnableAllButtons(false);
  otherButtons.Perform();
  isTargetUsed = true;  // Without a button, there is nothing to tap, so OnLost isn't called.
  if (!touchTarget) return;
  std::vector<Ref<Lib::Ui::Comp::CButton>> targetButtons = touchTarget->FindAllInChildren<Lib::Ui::Comp::CButton>();
  for (const Ref<Lib::Ui::Comp::CButton>& button : targetButtons) {
    button->SetInteractable(true);
    button->Clicked.Add(this, [this] { isTargetUsed = true; });
    isTargetUsed = false;
  }
  if (options.IsUI && !targetButtons.empty()) ForwardTaps(*pointer, targetButtons.front());
}

void Spotlight::Darken() {
  overlay = CreateObject("TutorialBackground");
  overlay->SetParent(Lib::Ui::UiManager::Current()->SceneCanvas->TopPanel, Engine::KeepTransform::Local);
  overlay->SetLastSibling();
  Kelvar::SetAlpha(overlay, 0);
  Engine::Animate(overlay.Get(), 0.3F,
                  [overlay = overlay](float progress) { Kelvar::SetAlpha(overlay, std::min(progress, Darkness)); })
      ->With(Engine::Ease::Linear)
      .Unscaled();
}

void Spotlight::BringToFront() {
  Ref<Engine::Canvas> canvas = target->Get<Engine::Canvas>();
  if (!canvas) addedCanvas = canvas = target->Add<Engine::Canvas>();
  canvasOrder = canvas->Order;
  Ref<Engine::Raycaster> raycaster = target->Get<Engine::Raycaster>();
  if (!raycaster) addedRaycaster = raycaster = target->Add<Engine::Raycaster>();
  canvas->OverridesOrder = true;
  canvas->Order = FrontOrder;
  raycaster->SetPriority(FrontOrder);
  BringFiguresToFront();
}

// Summoners and units consist of sprites, which ignore the canvas's order, so the order of each sprite has to be
// changed.
void Spotlight::BringFiguresToFront() {
  figureParts.clear();
  for (const Ref<Engine::SpriteRenderer>& part : target->FindAllInChildren<Engine::SpriteRenderer>())
    figureParts.emplace_back(part, part->Order);
  if (figureParts.empty()) return;
  int lowestOrder = std::ranges::min(figureParts, {}, &std::pair<Ref<Engine::SpriteRenderer>, int>::second).second;
  for (auto& [part, order] : figureParts) part->Order = FrontOrder + 1 + order - lowestOrder;
}

void Spotlight::ShowPointer() {
  pointer = CreateObject(options.IsUI ? "Pointer" : "ScenePointer");
  pointer->Name = "TutorialPointer";
  Ref<Object> pointedObject = options.Pointer.empty() ? target : target->Find(options.Pointer);
  pointer->SetParent(pointedObject ? pointedObject : target, Engine::KeepTransform::Local);
  Ref<Engine::Rectangle> rectangle = pointer->Parent()->Get<Engine::Rectangle>();
  pointer->SetLocalPosition(rectangle ? Vector3(rectangle->Area().Center()) : Vector3());
  pointer->SetLastSibling();
  if (options.IsUI) KeepHandOnScreen();
  Layers::SetLayer(*pointer, target->Layer);
  if (Ref<Engine::Animator> animator = pointer->Get<Engine::Animator>())
    animator->Trigger(options.IsUI ? "TapUI" : "Tap");
}

// Rotates and mirrors the hand so that it fits on the screen: it points at objects near the lower edge from above, and
// at objects on the right from the left.
void Spotlight::KeepHandOnScreen() {
  Ref<Engine::Rectangle> screen = Lib::Ui::UiManager::Current()->SceneCanvas->Get<Engine::Rectangle>();
  Vector3 position = screen->Owner()->ToLocal(pointer->Position());
  Vector2 screenPosition = screen->ToNormalized({position.x, position.y});
  bool isLow = screenPosition.y < 0.25F;
  bool isRight = screenPosition.x > 0.7F;
  pointer->SetLocalRotation(isLow ? 180 : 0);
  bool isMirrored = isLow != isRight;  // The rotation by 180 degrees has already swapped left and right.
  pointer->SetLocalScale(Vector3{isMirrored ? -1.0F : 1.0F, 1, 1});
}

void Spotlight::AddGlow() {
  glow = Engine::Instantiate(Engine::World::Current().Templates.Load("Prefabs/Ui/Tut/" + options.Glow), target);
  glow->SetSiblingIndex(0);
}

// Hides the spotlight when its object disappears, so that the player isn't left with a dark screen. Until then, makes
// the object hop every three seconds if IsHopping is set.
Engine::Coroutine Spotlight::WatchTarget() {
  constexpr float checkInterval = 0.5F;
  constexpr int checksPerHop = 6;
  for (int check = 1; IsVisible(target); check++) {
    co_await Engine::RealSeconds(checkInterval);
    if (!target || !options.IsHopping || check % checksPerHop != 0) continue;
    if (Ref<Engine::Animator> animator = target->Get<Engine::Animator>()) animator->Trigger("Bump");
  }
  if (!isTargetUsed && OnLost) Engine::CallLater(Lib::Ui::UiManager::Current(), 0, OnLost);
  Hide();
}

void Spotlight::Hide() {
  if (!std::exchange(isShown, false)) return;
  targetWatcher.Stop();
  if (scrollView) scrollView->SetEnabled(true);
  if (glow) glow->Destroy();
  if (overlay) overlay->Destroy();
  if (pointer) pointer->Destroy();
  otherButtons.SetEnabled(true);
  otherButtons.Perform();
  if (mask) mask->SetEnabled(true);
  for (auto& [part, order] : figureParts) {
    if (part) part->Order = order;
  }
  figureParts.clear();
  if (!target) return;
  Ref<Engine::Canvas> canvas = target->Get<Engine::Canvas>();
  bool hasChangedOrder = canvas && !addedCanvas && options.IsUI && options.ToFront;
  if (hasChangedOrder) {
    canvas->Order = canvasOrder;
    if (Ref<Engine::Raycaster> raycaster = target->Get<Engine::Raycaster>()) raycaster->SetPriority(canvasOrder);
  }
  if (addedRaycaster) addedRaycaster->DestroyNow();
  if (addedCanvas) addedCanvas->DestroyNow();
  if (siblingIndex >= 0) target->SetSiblingIndex(std::exchange(siblingIndex, -1));
}

}  // namespace App::Tut
