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
  DropExcessTap(finger);
}
void InputState::Cancel(int finger) { touchEvents.push_back({finger, {}, TouchPhase::Cancelled}); }
void InputState::PressKey(Key key, bool isRepeat, Key place) { nextKeyEvents.push_back({key, true, isRepeat, place}); }
void InputState::ReleaseKey(Key key, Key place) { nextKeyEvents.push_back({key, false, false, place}); }

// Drops the last touch of this finger if the touch before it is still waiting, too, and both stay at the same place.
void InputState::DropExcessTap(int finger) {
  auto beginsAfter = [&](auto from) {
    return std::find_if(from, touchEvents.rend(), [&](const TouchEvent& item) {
      return item.finger == finger && item.phase == TouchPhase::Began;
    });
  };
  auto last = beginsAfter(touchEvents.rbegin());
  auto before = last == touchEvents.rend() ? last : beginsAfter(std::next(last));
  if (before == touchEvents.rend()) return;
  bool isHammering = std::all_of(touchEvents.rbegin(), before, [&](const TouchEvent& item) {
    return item.finger != finger || (item.phase != TouchPhase::Cancelled && IsNear(item.position, before->position));
  });
  if (!isHammering) return;
  auto drop = std::remove_if(std::prev(last.base()), touchEvents.end(),
                             [&](const TouchEvent& item) { return item.finger == finger; });
  touchEvents.erase(drop, touchEvents.end());
}

void InputState::Sample() {
  std::erase_if(touches, [](const Touch& touch) { return touch.IsOver(); });
  for (Touch& touch : touches) {
    touch.Phase = TouchPhase::Stationary;
    touch.Delta = {};
  }
  // In each frame, a touch can only begin, move or end. Further events of that finger wait for the next frame.
  // Otherwise, a quick swipe would seem to begin where the finger was one frame later, and whatever follows the finger
  // would miss the last part of its movement.
  std::vector<TouchEvent> later;
  for (const TouchEvent& item : touchEvents) {
    auto touch = std::ranges::find(touches, item.finger, &Touch::Finger);
    bool isKnown = touch != touches.end();
    bool mustWait = std::ranges::find(later, item.finger, &TouchEvent::finger) != later.end() ||
                    (isKnown && (touch->IsOver() || touch->Phase == TouchPhase::Began ||
                                 (touch->Phase == TouchPhase::Moved && item.phase == TouchPhase::Ended)));
    if (mustWait) {
      later.push_back(item);
    } else if (item.phase == TouchPhase::Began) {
      if (isKnown) continue;
      if (pauseLeft > 0 && IsNear(item.position, lastTapPosition) && !(isIntendedAt && isIntendedAt(item.position))) {
        debouncedTouches.push_back(item);
      } else {
        touches.push_back({item.finger, item.position, {}, TouchPhase::Began});
        lastTapPosition = item.position;
        pauseLeft = 0;  // A player who taps elsewhere has noticed the change.
      }
    } else if (isKnown) {
      if (item.phase != TouchPhase::Cancelled) {
        touch->Delta += item.position - touch->Position;
        touch->Position = item.position;
      }
      touch->Phase = item.phase;
    } else if (auto hasty = std::ranges::find(debouncedTouches, item.finger, &TouchEvent::finger);
               hasty != debouncedTouches.end()) {
      bool isSwipe = item.phase != TouchPhase::Cancelled && !IsNear(item.position, hasty->position);
      if (isSwipe) {
        touches.push_back({item.finger, hasty->position, {}, TouchPhase::Began});
        later.push_back(item);
      }
      if (!isSwipe && item.phase == TouchPhase::Moved) continue;
      // Players who get no reaction wait slightly longer before they tap again, so require a longer pause.
      constexpr float more = 0.1f;
      pauseLeft = isSwipe ? 0 : std::min(requiredPause + more, debounceLeft);
      debouncedTouches.erase(hasty);
    }
  }
  touchEvents.swap(later);
  // Long frames only count in part: a slow device that is creating a window doesn't react to taps, either.
  constexpr float longestStep = 0.1f;
  for (float* left : {&debounceLeft, &pauseLeft}) *left -= std::min(Time.UnscaledStep, longestStep);
  if (!touches.empty()) nextPointer = touches[0].Position;
  pointer = nextPointer;

  keyEvents.swap(nextKeyEvents);
  nextKeyEvents.clear();
  typed.swap(nextTyped);
  nextTyped.clear();
  wheel = std::exchange(nextWheel, 0.f);
  horizontalWheel = std::exchange(nextHorizontalWheel, 0.f);
}

}  // namespace Engine
