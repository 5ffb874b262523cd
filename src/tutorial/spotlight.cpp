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
constexpr int FrontOrder = 32001;         // Before the darkness, which lies before all windows.
constexpr float Darkness = 150.0F / 255;  // It grows within 0.3 s, evenly, and stops here.

Ref<Object> Make(const char* name) {
  return Engine::Instantiate(Engine::World::Current().Templates.Load(std::string("Prefabs/Ui/Tut/") + name));
}

// A section of the lobby that one has left is still there, with its canvas switched off.
bool IsThere(const Ref<Object>& thing) {
  if (!thing || !thing->IsActive()) return false;
  Ref<Lib::Ui::MainFrameMiddleController> section = thing->GetAbove<Lib::Ui::MainFrameMiddleController>();
  Ref<Engine::Canvas> canvas = section ? section->Get<Engine::Canvas>() : nullptr;
  return !canvas || canvas->IsEnabled();
}

// Whoever taps the hand means what it points at.
class HandButton final : public Engine::Component, public Engine::PressTarget {
public:
  Ref<Engine::Button> For;
  void OnPointerDown(const Engine::PointerEvent& event) override { Pass(&Engine::Button::OnPointerDown, event); }
  void OnPointerUp(const Engine::PointerEvent& event) override { Pass(&Engine::Button::OnPointerUp, event); }
  void OnPointerClick(const Engine::PointerEvent& event) override { Pass(&Engine::Button::OnPointerClick, event); }

private:
  void Pass(void (Engine::Button::*what)(const Engine::PointerEvent&), const Engine::PointerEvent& event) {
    if (For) (For.Get()->*what)(event);
  }
};

void LendHand(Object& hand, const Ref<Lib::Ui::Comp::CButton>& button) {
  hand.Get<Engine::IgnoreTouches>()->SetEnabled(false);
  hand.Add<Engine::Raycaster>()->SetPriority(FrontOrder);
  hand.Add<HandButton>()->For = button;
}
}  // namespace

std::shared_ptr<Spotlight> Spotlight::In(Part& lesson, On what) {
  auto light = std::make_shared<Spotlight>(std::move(what));
  lesson.WhenOver([light] { light->Hide(); });
  return light;
}

Ref<Object> Spotlight::FindTarget() const {
  Engine::World& world = Engine::World::Current();
  Ref<Object> from = what.IsUI ? Ref<Object>(Lib::Ui::UiManager::Current()->SceneCanvas->Owner()) : nullptr;
  if (!what.Below.empty()) from = from ? from->Find(what.Below) : world.Find(what.Below);
  else if (!from) return world.Find(what.Name);
  return from ? from->Find(what.Name) : nullptr;
}

void Spotlight::Show() {
  Hide();
  target = FindTarget();
  if (!target)
    return Engine::Log(Engine::Severity::Error, "a lesson wants to point at \"" + what.Name + "\", which isn't there");
  if (!IsThere(target)) {
    target = nullptr;
    return;
  }
  usable = what.Usable.empty() ? target : target->Find(what.Usable);
  isShown = true;
  if (what.Darkens) Darken();
  if (what.IsUI && what.ToFront) Lift();
  if (what.LastSibling) {
    siblingIndex = target->SiblingIndex();
    target->SetLastSibling();
  }
  Point();
  if (!what.Glow.empty()) Glow();
  scroll = what.IsUI ? target->GetAbove<Engine::ScrollView>() : nullptr;
  if (scroll && !scroll->IsEnabled()) scroll = nullptr;
  if (scroll) scroll->SetEnabled(false);
  watch = Engine::Run(Lib::Ui::UiManager::Current(), Watch());

  buttons = Ui::EnableAllButtons(false);
  buttons.Perform();
  isUsed = true;
  if (!usable) return;
  std::vector<Ref<Lib::Ui::Comp::CButton>> meant = usable->GetAllBelow<Lib::Ui::Comp::CButton>();
  for (const Ref<Lib::Ui::Comp::CButton>& button : meant) {
    button->SetInteractable(true);
    button->Clicked.Add(this, [this] { isUsed = true; });
    isUsed = false;
  }
  if (what.IsUI && !meant.empty()) LendHand(*pointer, meant.front());
  if (!what.WithoutMask) return;
  mask = usable->GetAbove<Engine::ClipMask>();
  if (mask) mask->SetEnabled(false);
}

void Spotlight::Darken() {
  dark = Make("TutorialBackground");
  dark->SetParent(Lib::Ui::UiManager::Current()->SceneCanvas->TopPanel, Engine::KeepPlace::InParent);
  dark->SetLastSibling();
  Kelvar::SetAlpha(dark, 0);
  Engine::Animate(dark.Get(), 0.3F, [dark = dark](float t) { Kelvar::SetAlpha(dark, std::min(t, Darkness)); })
      ->With(Engine::Ease::Linear)
      .Unscaled();
}

void Spotlight::Lift() {
  Ref<Engine::Canvas> canvas = target->Get<Engine::Canvas>();
  if (!canvas) addedCanvas = canvas = target->Add<Engine::Canvas>();
  canvasOrder = canvas->Order;
  Ref<Engine::Raycaster> raycaster = target->Get<Engine::Raycaster>();
  if (!raycaster) addedRaycaster = raycaster = target->Add<Engine::Raycaster>();
  canvas->OverridesOrder = true;
  canvas->Order = FrontOrder;
  raycaster->SetPriority(FrontOrder);
  LiftFigures();
}

// Summoners and units on a screen are sprites, which don't follow a canvas.
void Spotlight::LiftFigures() {
  figures.clear();
  for (const Ref<Engine::SpriteRenderer>& part : target->GetAllBelow<Engine::SpriteRenderer>())
    figures.emplace_back(part, part->Order);
  if (figures.empty()) return;
  int lowest = std::ranges::min(figures, {}, &std::pair<Ref<Engine::SpriteRenderer>, int>::second).second;
  for (auto& [part, order] : figures) part->Order = FrontOrder + 1 + order - lowest;
}

void Spotlight::Point() {
  pointer = Make(what.IsUI ? "Pointer" : "ScenePointer");
  pointer->Name = "TutorialPointer";
  Ref<Object> place = what.Pointer.empty() ? target : target->Find(what.Pointer);
  pointer->SetParent(place ? place : target, Engine::KeepPlace::InParent);
  Ref<Engine::Rectangle> area = pointer->Parent()->Get<Engine::Rectangle>();
  pointer->SetLocalPosition(area ? Vector3(area->Area().Center()) : Vector3());
  pointer->SetLastSibling();
  if (what.IsUI) KeepHandOnScreen();
  Layers::SetLayer(*pointer, target->Layer);
  if (Ref<Engine::Animator> animator = pointer->Get<Engine::Animator>()) animator->Trigger(what.IsUI ? "TapUI" : "Tap");
}

// It comes from where there is room: from above to what lies low, and from the left to what lies on the right.
void Spotlight::KeepHandOnScreen() {
  Ref<Engine::Rectangle> screen = Lib::Ui::UiManager::Current()->SceneCanvas->Get<Engine::Rectangle>();
  Vector3 place = screen->Owner()->ToLocal(pointer->Position());
  Vector2 at = screen->ToPart({place.x, place.y});
  bool isLow = at.y < 0.25F;
  bool isRight = at.x > 0.7F;
  pointer->SetLocalRotation(isLow ? 180 : 0);
  pointer->SetLocalScale(Vector3{isLow != isRight ? -1.0F : 1.0F, 1, 1});
}

void Spotlight::Glow() {
  glow = Engine::Instantiate(Engine::World::Current().Templates.Load("Prefabs/Ui/Tut/" + what.Glow), target);
  glow->SetSiblingIndex(0);
}

// Nobody waits in the dark for something that has gone.
Engine::Routine Spotlight::Watch() {
  constexpr int hop = 6;
  for (int halves = 1; IsThere(target); halves++) {
    co_await Engine::RealSeconds(0.5F);
    Ref<Engine::Animator> animator =
        what.Hops && halves % hop == 0 && target ? target->Get<Engine::Animator>() : nullptr;
    if (animator) animator->Trigger("Bump");
  }
  if (!isUsed && OnLost) Engine::CallLater(Lib::Ui::UiManager::Current(), 0, OnLost);
  Hide();
}

void Spotlight::Hide() {
  if (!std::exchange(isShown, false)) return;
  watch.Stop();
  if (scroll) scroll->SetEnabled(true);
  if (glow) glow->Destroy();
  if (dark) dark->Destroy();
  if (pointer) pointer->Destroy();
  buttons.SetEnabled(true);
  buttons.Perform();
  if (mask) mask->SetEnabled(true);
  for (auto& [part, order] : figures) {
    if (part) part->Order = order;
  }
  figures.clear();
  if (!target) return;
  if (Ref<Engine::Canvas> canvas = target->Get<Engine::Canvas>(); canvas && !addedCanvas && what.IsUI && what.ToFront) {
    canvas->Order = canvasOrder;
    if (Ref<Engine::Raycaster> raycaster = target->Get<Engine::Raycaster>()) raycaster->SetPriority(canvasOrder);
  }
  if (addedRaycaster) addedRaycaster->DestroyNow();
  if (addedCanvas) addedCanvas->DestroyNow();
  if (siblingIndex >= 0) target->SetSiblingIndex(std::exchange(siblingIndex, -1));
}

}  // namespace App::Tut
