#include "engine/core/input.h"

#include <algorithm>
#include <utility>

#include "engine/core/frame_time.h"

namespace Engine {

const Touch* InputState::Find(int finger) const {
  auto found = std::ranges::find(touches, finger, &Touch::Finger);
  return found == touches.end() ? nullptr : &*found;
}

bool InputState::WasPressed() const {
  return std::ranges::any_of(touches, [](const Touch& touch) { return touch.Phase == TouchPhase::Began; });
}
bool InputState::WasReleased() const { return std::ranges::any_of(touches, &Touch::IsOver); }

bool InputState::WasKeyPressed(Key key) const {
  return std::ranges::any_of(
      keyEvents, [key](const KeyEvent& event) { return event.Code == key && event.IsDown && !event.IsRepeat; });
}

void InputState::Press(int finger, Vector2 position) { touchEvents.push_back({finger, position, TouchPhase::Began}); }
void InputState::Move(int finger, Vector2 position) { touchEvents.push_back({finger, position, TouchPhase::Moved}); }
void InputState::Release(int finger, Vector2 position) {
  touchEvents.push_back({finger, position, TouchPhase::Ended});
  DropRepeatedTap(finger);
}
void InputState::Cancel(int finger) { touchEvents.push_back({finger, {}, TouchPhase::Cancelled}); }
void InputState::PressKey(Key key, bool isRepeat, Key physicalKey) {
  nextKeyEvents.push_back({key, true, isRepeat, physicalKey});
}
void InputState::ReleaseKey(Key key, Key physicalKey) { nextKeyEvents.push_back({key, false, false, physicalKey}); }

// Drops this finger's last touch if the previous one is also still queued and was in the same place. Otherwise, a slow
// device would still be handling these taps long after the player made them.
void InputState::DropRepeatedTap(int finger) {
  std::vector<size_t> touchStarts;  // Where this finger's touches begin in `touchEvents`.
  for (size_t i = 0; i < touchEvents.size(); i++) {
    if (touchEvents[i].finger == finger && touchEvents[i].phase == TouchPhase::Began) touchStarts.push_back(i);
  }
  if (touchStarts.size() < 2) return;
  size_t lastStart = touchStarts.back(), previousStart = touchStarts[touchStarts.size() - 2];

  Vector2 previousPosition = touchEvents[previousStart].position;
  for (size_t i = previousStart + 1; i < touchEvents.size(); i++) {
    const TouchEvent& event = touchEvents[i];
    if (event.finger != finger) continue;
    if (event.phase == TouchPhase::Cancelled || !IsNear(event.position, previousPosition)) return;
  }
  auto keptEnd = std::remove_if(touchEvents.begin() + std::ptrdiff_t(lastStart), touchEvents.end(),
                                [&](const TouchEvent& event) { return event.finger == finger; });
  touchEvents.erase(keptEnd, touchEvents.end());
}

// Applies the events that have arrived since the last frame. In each frame, a touch has only one phase: it begins,
// moves (several movements are combined) or ends. All later events of the same finger are postponed to the next frame.
// Otherwise, the game would miss parts of a quick swipe: the swipe would seem to begin further along its path, and an
// object that follows the finger would miss the last part of the movement.
void InputState::HandleTouchEvents() {
  std::vector<TouchEvent> postponed;
  for (const TouchEvent& event : touchEvents) {
    auto touch = std::ranges::find(touches, event.finger, &Touch::Finger);
    bool isFingerDown = touch != touches.end();
    bool hasBegunOrEnded = isFingerDown && (touch->Phase == TouchPhase::Began || touch->IsOver());
    bool endsAfterMove = isFingerDown && touch->Phase == TouchPhase::Moved && event.phase == TouchPhase::Ended;
    bool mustKeepOrder = std::ranges::find(postponed, event.finger, &TouchEvent::finger) != postponed.end();
    if (hasBegunOrEnded || endsAfterMove || mustKeepOrder) {
      postponed.push_back(event);
    } else if (event.phase == TouchPhase::Began) {
      if (!isFingerDown) BeginTouch(event);
    } else if (isFingerDown) {
      if (event.phase != TouchPhase::Cancelled) {
        touch->Delta += event.position - touch->Position;
        touch->Position = event.position;
      }
      touch->Phase = event.phase;
    } else if (ContinueDebouncedTouch(event)) {
      postponed.push_back(event);  // The event belongs to a swipe that only begins this frame.
    }
  }
  touchEvents.swap(postponed);
}

// Begins a touch, or ignores it if it may have been meant for something that was there before the screen changed. See
// DebounceTaps.
void InputState::BeginTouch(const TouchEvent& event) {
  bool isDebounced = pauseLeft > 0 && IsNear(event.position, lastTapPosition);
  if (isDebounced && isIntendedAt) isDebounced = !isIntendedAt(event.position);
  if (isDebounced) {
    debouncedTouches.push_back(event);
    return;
  }
  touches.push_back({event.finger, event.position, /*Delta*/ {}, TouchPhase::Began});
  lastTapPosition = event.position;
  pauseLeft = 0;  // A player who taps elsewhere has noticed the change.
}

// Handles the next event of a touch that is ignored because it began soon after the screen changed. If it turns out to
// be a swipe, begins the touch and returns true.
bool InputState::ContinueDebouncedTouch(const TouchEvent& event) {
  auto debouncedTouch = std::ranges::find(debouncedTouches, event.finger, &TouchEvent::finger);
  if (debouncedTouch == debouncedTouches.end()) return false;
  bool isSwipe = event.phase != TouchPhase::Cancelled && !IsNear(event.position, debouncedTouch->position);
  if (isSwipe) {
    touches.push_back({event.finger, debouncedTouch->position, /*Delta*/ {}, TouchPhase::Began});
    pauseLeft = 0;
  } else {
    if (event.phase == TouchPhase::Moved) return false;
    // Players who get no reaction wait slightly longer before they tap again, so require a longer pause.
    constexpr float extraPause = 0.1f;
    pauseLeft = std::min(requiredPause + extraPause, debounceLeft);
  }
  debouncedTouches.erase(debouncedTouch);
  return isSwipe;
}

void InputState::Sample() {
  std::erase_if(touches, [](const Touch& touch) { return touch.IsOver(); });
  for (Touch& touch : touches) {
    touch.Phase = TouchPhase::Stationary;
    touch.Delta = {};
  }
  HandleTouchEvents();
  // Limit the time step. Otherwise, if a slow device takes a long time to create a window, the timers would expire
  // before the window appears.
  constexpr float maxStep = 0.1f;
  for (float* timer : {&debounceLeft, &pauseLeft}) *timer -= std::min(Time.UnscaledStep, maxStep);
  if (!touches.empty()) nextPointer = touches[0].Position;
  pointer = nextPointer;

  keyEvents.swap(nextKeyEvents);
  nextKeyEvents.clear();
  typedText.swap(nextTyped);
  nextTyped.clear();
  wheel = std::exchange(nextWheel, 0.f);
  horizontalWheel = std::exchange(nextHorizontalWheel, 0.f);
}

}  // namespace Engine
