#include "engine/canvas/event_system.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "engine/canvas/canvas.h"
#include "engine/canvas/debug_gui.h"
#include "engine/canvas/scroll_view.h"
#include "engine/core/frame_time.h"
#include "engine/core/input.h"
#include "engine/core/object.h"
#include "engine/core/world.h"
#include "engine/draw/camera.h"
#include "engine/system/device.h"
#include "engine/system/log.h"

namespace Engine {
namespace {

std::vector<Ref<EventSystem>> enabledSystems;  // All enabled systems. Only the last one is active.

template <class Target>
bool IsEnabledInScene(const Ref<Target>& target) {
  auto* component = dynamic_cast<const Component*>(target.Get());
  return component && component->IsEnabledInScene();
}

// Returns the nearest object with an enabled Target, starting with `object` itself and going up the tree.
template <class Target>
Ref<Object> FindListener(Ref<Object> object) {
  for (; object; object = object->Parent()) {
    for (const Ref<Target>& target : object->GetAll<Target>()) {
      if (IsEnabledInScene(target)) return object;
    }
  }
  return nullptr;
}

// Calls a handler on the object's components. Set `includesDisabled` for events that end a touch, because a component
// may have been disabled since it received the first event of the touch.
template <class Target>
void Notify(const Ref<Object>& object, void (Target::*handler)(const PointerEvent&), const PointerEvent& event,
            bool includesDisabled = false) {
  if (!object) return;
  for (const Ref<Target>& target : object->GetAll<Target>()) {
    if (target && (includesDisabled || IsEnabledInScene(target)))
      RunGuarded([&] { return object->Path(); }, [&] { (target.Get()->*handler)(event); });
  }
}

// Like Canvas::Pick, but tolerates near misses, because many buttons are smaller than a fingertip: if a touch hits only
// the panel next to a button, returns the button.
Canvas::Hit PickForFinger(Vector2 pixel) {
  constexpr int directionCount = 8;
  Canvas::Hit hit = Canvas::Pick(pixel);
  if (!hit.Object || FindListener<PressTarget>(hit.Object)) return hit;
  Ref<Rectangle> background = hit.Object->Get<Rectangle>();
  if (!background) return hit;
  for (float distance : {0.5f, 1.f}) {
    for (int i = 0; i < directionCount; i++) {
      float angle = 2 * std::numbers::pi_v<float> * float(i) / directionCount;
      Vector2 nearby = pixel + Vector2(std::cos(angle), std::sin(angle)) * (distance * EventSystem::TapTolerance());
      Canvas::Hit nearbyHit = Canvas::Pick(nearby);
      std::optional<Vector2> local = Canvas::ToLocal(*background, nearby, hit.ViewCamera);
      bool isOnBackground = local && background->Area().Contains(*local);  // Ignore objects behind the panel.
      if (isOnBackground && FindListener<PressTarget>(nearbyHit.Object)) return nearbyHit;
    }
  }
  return hit;
}

// Stops all lists under the finger. Returns a list that was moving too fast for the player to aim at an item, or null.
// If there is such a list, the touch must not press anything.
Ref<ScrollView> StopLists(const Ref<Object>& touchedObject) {
  constexpr float maxAimingSpeed = 200;  // In canvas units per second. Nobody can aim at an item in a faster list.
  Ref<ScrollView> fastList;
  for (Ref<Object> object = touchedObject; object; object = object->Parent()) {
    if (Ref<ScrollView> list = object->Get<ScrollView>(); list && list->Stop() > maxAimingSpeed) fastList = list;
  }
  return fastList;
}

}  // namespace

float EventSystem::TapTolerance() {
  constexpr float inches = 1.3f / 25.4f;  // 1.3 mm.
  if (Device.DotsPerInch > 0) return std::max(12.f, inches * Device.DotsPerInch);
  return float(Screen.Height) / 45;  // About the same on a phone with a screen that is 6 cm high.
}

Ref<EventSystem> EventSystem::Current() {
  std::erase_if(enabledSystems, [](const Ref<EventSystem>& system) { return !system; });
  return enabledSystems.empty() ? nullptr : enabledSystems.back();
}

void EventSystem::Enabled() {
  enabledSystems.emplace_back(this);
  subscription = World::Current().PointerEvents.Add<&EventSystem::HandleTouches>(this);
}

void EventSystem::Disabled() {
  World::Current().PointerEvents.Remove(subscription);
  std::erase(enabledSystems, Ref<EventSystem>(this));
  for (Press& press : std::exchange(presses, {})) EndPress(press, /*isCancelled*/ true);
}

Ref<Object> EventSystem::PressedAt(Vector2 pixel) { return FindListener<PressTarget>(Canvas::Pick(pixel).Object); }

bool EventSystem::IsPointerOver() const { return bool(Canvas::Pick(Input.Pointer()).Object); }

bool EventSystem::IsPointerOver(int finger) const {
  const Touch* touch = Input.Find(finger);
  return touch && Canvas::Pick(touch->Position).Object;
}

void EventSystem::HandleTouches() {
  if (Current() != this) return;
  for (const Touch& touch : Input.Touches()) {
    if (touch.Phase == TouchPhase::Began) {
      if (!IsMultiTouch && HasActivePress()) continue;
      BeginPress(touch);
      continue;
    }
    auto isSameFinger = [&](const Press& press) { return press.Event.Finger == touch.Finger; };
    auto press = std::ranges::find_if(presses, isSameFinger);
    if (press == presses.end()) continue;
    Press updatedPress = *press;  // A copy, because a handler may disable the whole system, which clears `presses`.
    MovePress(updatedPress, touch);
    if (touch.IsOver()) {
      std::erase_if(presses, isSameFinger);
      EndPress(updatedPress, touch.Phase == TouchPhase::Cancelled);
    } else {
      press = std::ranges::find_if(presses, isSameFinger);
      if (press != presses.end()) *press = updatedPress;
    }
  }
}

// Returns whether a finger is already using the UI, in which case other fingers must be ignored. A finger that only
// rests on the screen, for example while the hand holds the device, stops counting after a moment. It counts at first,
// because it may be the start of a pinch, whose second finger must not press anything.
bool EventSystem::HasActivePress() const {
  constexpr double restingTime = 0.5;
  return std::ranges::any_of(
      presses, [](const Press& press) { return press.IsDragging || Time.UnscaledNow - press.StartTime < restingTime; });
}

// Cancels the presses of resting fingers, because another finger has touched the screen. Otherwise, a list would jump
// between the two fingers. If the new touch isn't on the UI, objects that can be dragged stay pressed: players hold a
// card with one thumb and scroll the battlefield with the other.
void EventSystem::CancelIdlePresses(bool isOutsideUi) {
  std::vector<Press> resting;  // Copies, because the handlers may change `presses`.
  for (Press& press : presses) {
    if (isOutsideUi && press.Draggable) continue;
    resting.push_back(press);
    press.Pressed = press.Draggable = nullptr;
  }
  for (const Press& press : resting)
    Notify(press.Pressed, &PressTarget::OnPointerUp, press.Event, /*includesDisabled*/ true);
}

void EventSystem::BeginPress(const Touch& touch) {
  if (DebugGui::Covers(touch.Position)) return;
  Canvas::Hit hit = PickForFinger(touch.Position);
  if (!IsMultiTouch) CancelIdlePresses(/*isOutsideUi*/ !hit.Object);
  Press press;
  press.Event = {.Finger = touch.Finger,
                 .Position = touch.Position,
                 .PressPosition = touch.Position,
                 .PressCamera = hit.ViewCamera,
                 .Over = hit.Object};
  // A press may also hit a button next to the touched point (see PickForFinger). For dragging objects and stopping
  // lists, only the exact position counts.
  Ref<Object> touchedObject = Canvas::Pick(touch.Position).Object;
  press.StoppedList = StopLists(touchedObject);
  press.Pressed = press.StoppedList ? nullptr : FindListener<PressTarget>(hit.Object);
  press.Draggable = FindListener<DragTarget>(touchedObject);
  press.StartTime = Time.UnscaledNow;
  presses.push_back(press);
  focusedComponent = nullptr;  // Any touch ends text editing. A tap on the field restarts it.
  Notify(press.Pressed, &PressTarget::OnPointerDown, press.Event);
}

void EventSystem::MovePress(Press& press, const Touch& touch) {
  PointerEvent& event = press.Event;
  event.Delta = touch.Position - event.Position;
  event.Position = touch.Position;
  if (event.Delta == Vector2()) return;
  event.Over = Canvas::Pick(touch.Position).Object;
  if (!press.IsDragging) {
    Vector2 distance = event.Position - event.PressPosition;
    auto threshold = float(DragDistance());
    if (!press.Draggable || distance.Length() < threshold) return;
    press.IsDragging = true;
    // A drag ends the press. For example, a button in a list is released when the list is scrolled.
    Notify(press.Pressed, &PressTarget::OnPointerUp, event, /*includesDisabled*/ true);
    press.Pressed = nullptr;
    event.Dragged = press.Draggable;
    // The drag begins where the finger crossed the threshold. By now, the finger may be much further away.
    PointerEvent beginEvent = event;
    beginEvent.Delta = distance * (threshold / distance.Length());
    beginEvent.Position = event.PressPosition + beginEvent.Delta;
    Notify(press.Draggable, &DragTarget::OnBeginDrag, beginEvent);
    event.Delta = event.Position - beginEvent.Position;
  }
  Notify(press.Draggable, &DragTarget::OnDrag, event);
}

void EventSystem::EndPress(Press& press, bool isCancelled) {
  PointerEvent& event = press.Event;
  event.Delta = {};
  Notify(press.Pressed, &PressTarget::OnPointerUp, event, /*includesDisabled*/ true);
  if (press.IsDragging) {
    if (!isCancelled) Notify(FindListener<DropTarget>(event.Over), &DropTarget::OnDrop, event);
    Notify(press.Draggable, &DragTarget::OnEndDrag, event, /*includesDisabled*/ true);
  } else if (press.StoppedList) {
    // This touch only stopped a moving list. Ignore further taps for a moment, because the second tap of a double tap
    // isn't aimed at an item, either.
    Input.DebounceTaps(press.StoppedList->TapDebounce);
  } else if (!isCancelled && press.Pressed) {
    bool isStillOver = FindListener<PressTarget>(PickForFinger(event.Position).Object) == press.Pressed;
    if (isStillOver) Notify(press.Pressed, &PressTarget::OnPointerClick, event);
  }
}

}  // namespace Engine
