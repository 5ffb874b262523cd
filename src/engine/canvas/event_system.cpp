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

std::vector<Ref<EventSystem>> systems;  // The latest that was enabled is in charge.

template <class Target>
bool IsEnabledInScene(const Ref<Target>& target) {
  auto* component = dynamic_cast<const Component*>(target.Get());
  return component && component->IsEnabledInScene();
}

// The nearest object from here upwards with somebody who listens.
template <class Target>
Ref<Object> ListenerAt(Ref<Object> object) {
  for (; object; object = object->Parent()) {
    for (const Ref<Target>& target : object->GetAll<Target>()) {
      if (IsEnabledInScene(target)) return object;
    }
  }
  return nullptr;
}

// What has begun also ends for those that were switched off meanwhile.
template <class Target>
void Notify(const Ref<Object>& object, void (Target::*what)(const PointerEvent&), const PointerEvent& event,
            bool isEnd = false) {
  if (!object) return;
  for (const Ref<Target>& target : object->GetAll<Target>()) {
    if (target && (isEnd || IsEnabledInScene(target)))
      RunGuarded([&] { return object->Path(); }, [&] { (target.Get()->*what)(event); });
  }
}

// Many buttons are smaller than a fingertip: who touches only the paper beside one means it.
Canvas::Hit PickForFinger(Vector2 pixel) {
  constexpr int ways = 8;
  Canvas::Hit hit = Canvas::Pick(pixel);
  Ref<Rectangle> paper = hit.On && !ListenerAt<PressTarget>(hit.On) ? hit.On->Get<Rectangle>() : nullptr;
  if (!paper) return hit;
  for (float way : {0.5f, 1.f}) {
    for (int i = 0; i < ways; i++) {
      float turn = 2 * std::numbers::pi_v<float> * float(i) / ways;
      Vector2 beside = pixel + Vector2(std::cos(turn), std::sin(turn)) * (way * EventSystem::TapTolerance());
      Canvas::Hit found = Canvas::Pick(beside);
      std::optional<Vector2> onPaper = Canvas::ToLocal(*paper, beside, hit.ViewCamera);
      bool isOnIt = onPaper && paper->Area().Contains(*onPaper);  // Not what lies behind the window.
      if (isOnIt && ListenerAt<PressTarget>(found.On)) return found;
    }
  }
  return hit;
}

// A finger that comes down on a list that rolls wants it to stand, not what happens to pass there.
Ref<ScrollView> StopScrolling(const Ref<Object>& under) {
  constexpr float quick = 200;  // Too quick to aim at anything.
  Ref<ScrollView> stopped;
  for (Ref<Object> object = under; object; object = object->Parent()) {
    if (Ref<ScrollView> list = object->Get<ScrollView>(); list && list->Stop() > quick) stopped = list;
  }
  return stopped;
}

}  // namespace

float EventSystem::TapTolerance() {
  constexpr float inches = 1.3f / 25.4f;
  return Device.DotsPerInch > 0 ? std::max(12.f, inches * Device.DotsPerInch) : float(Screen.Height) / 45;
}

Ref<EventSystem> EventSystem::Current() {
  std::erase_if(systems, [](const Ref<EventSystem>& system) { return !system; });
  return systems.empty() ? nullptr : systems.back();
}

void EventSystem::Enabled() {
  systems.emplace_back(this);
  subscription = World::Current().PointerEvents.Add<&EventSystem::RunFrame>(this);
}

void EventSystem::Disabled() {
  World::Current().PointerEvents.Remove(subscription);
  std::erase(systems, Ref<EventSystem>(this));
  for (Press& press : std::exchange(presses, {})) End(press, true);
}

Ref<Object> EventSystem::PressedAt(Vector2 pixel) { return ListenerAt<PressTarget>(Canvas::Pick(pixel).On); }

bool EventSystem::IsPointerOver() const { return bool(Canvas::Pick(Input.Pointer()).On); }

bool EventSystem::IsPointerOver(int finger) const {
  const Touch* touch = Input.Find(finger);
  return touch && Canvas::Pick(touch->Position).On;
}

void EventSystem::RunFrame() {
  if (Current() != this) return;
  for (const Touch& touch : Input.Touches()) {
    if (touch.Phase == TouchPhase::Began) {
      if (!IsMultiTouch && HasActivePress()) continue;
      Begin(touch);
      continue;
    }
    auto press =
        std::find_if(presses.begin(), presses.end(), [&](const Press& p) { return p.Event.Finger == touch.Finger; });
    if (press == presses.end()) continue;
    Press now = *press;  // A handler may switch the whole system off.
    Move(now, touch);
    if (touch.IsOver()) {
      std::erase_if(presses, [&](const Press& p) { return p.Event.Finger == touch.Finger; });
      End(now, touch.Phase == TouchPhase::Cancelled);
    } else {
      for (Press& p : presses) {
        if (p.Event.Finger == touch.Finger) p = now;
      }
    }
  }
}

// A hand that holds the device rests on whatever is there, and doesn't count for long. At once it would be the first of
// two fingers that pinch, and the second one would press what it hits.
bool EventSystem::HasActivePress() const {
  constexpr double patience = 0.5;
  return std::ranges::any_of(
      presses, [](const Press& press) { return press.IsDragging || Time.UnscaledNow - press.StartTime < patience; });
}

// Another finger came, and gets all that those hold which only rest. A list would jump between the two. Beside the UI it
// leaves them what can be carried: one looks where a card shall go while the other thumb holds it.
void EventSystem::CancelIdlePresses(bool isBesideUi) {
  std::vector<Press> resting;
  for (Press& press : presses) {
    if (isBesideUi && press.Draggable) continue;
    resting.push_back(press);
    press.Pressed = press.Draggable = nullptr;
  }
  for (const Press& press : resting) Notify(press.Pressed, &PressTarget::OnPointerUp, press.Event, true);
}

void EventSystem::Begin(const Touch& touch) {
  if (DebugGui::Covers(touch.Position)) return;
  Canvas::Hit hit = PickForFinger(touch.Position);
  if (!IsMultiTouch) CancelIdlePresses(!hit.On);
  Press press;
  press.Event = {.Finger = touch.Finger,
                 .Position = touch.Position,
                 .PressPosition = touch.Position,
                 .PressCamera = hit.ViewCamera,
                 .Over = hit.On};
  Ref<Object> under = Canvas::Pick(touch.Position).On;
  press.Stopped = StopScrolling(under);
  press.Pressed = press.Stopped ? nullptr : ListenerAt<PressTarget>(hit.On);
  press.Draggable = ListenerAt<DragTarget>(under);
  press.StartTime = Time.UnscaledNow;
  presses.push_back(press);
  focused = nullptr;
  Notify(press.Pressed, &PressTarget::OnPointerDown, press.Event);
}

void EventSystem::Move(Press& press, const Touch& touch) {
  PointerEvent& event = press.Event;
  event.Delta = touch.Position - event.Position;
  event.Position = touch.Position;
  if (event.Delta == Vector2()) return;
  event.Over = Canvas::Pick(touch.Position).On;
  if (!press.IsDragging) {
    Vector2 way = event.Position - event.PressPosition;
    auto slip = float(DragDistance());
    if (!press.Draggable || way.Length() < slip) return;
    press.IsDragging = true;
    // What begins to move is no longer pressed: a button in a list that scrolls comes up again.
    Notify(press.Pressed, &PressTarget::OnPointerUp, event, true);
    press.Pressed = nullptr;
    event.Dragged = press.Draggable;
    // It has begun where the finger left its slip, however far it has come since the last frame.
    PointerEvent begin = event;
    begin.Delta = way * (slip / way.Length());
    begin.Position = event.PressPosition + begin.Delta;
    Notify(press.Draggable, &DragTarget::OnBeginDrag, begin);
    event.Delta = event.Position - begin.Position;
  }
  Notify(press.Draggable, &DragTarget::OnDrag, event);
}

void EventSystem::End(Press& press, bool isCancelled) {
  PointerEvent& event = press.Event;
  event.Delta = {};
  Notify(press.Pressed, &PressTarget::OnPointerUp, event, true);
  if (press.IsDragging) {
    if (!isCancelled) Notify(ListenerAt<DropTarget>(event.Over), &DropTarget::OnDrop, event);
    Notify(press.Draggable, &DragTarget::OnEndDrag, event, true);
  } else if (press.Stopped) {
    Input.DebounceTaps(press.Stopped->TapDebounce);  // Whoever taps twice to stop it hasn't aimed at anything either.
  } else if (!isCancelled && press.Pressed &&
             ListenerAt<PressTarget>(PickForFinger(event.Position).On) == press.Pressed) {
    Notify(press.Pressed, &PressTarget::OnPointerClick, event);
  }
}

}  // namespace Engine
