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

// When the last two gestures of this finger both wait, and neither leaves the place where they began.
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
  // What follows on a beginning or an end in the same frame waits for the next one, with all later news of that finger:
  // a quick swipe has begun where the finger came down, not where it was a frame later. So does an end that follows on a
  // move: whoever goes along with the finger sees the last piece of its way, too.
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
        pauseLeft = 0;  // Whoever goes elsewhere has seen what is there.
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
      constexpr float more = 0.1f;  // So far nothing has happened, so the next tap lets a little more time pass.
      pauseLeft = isSwipe ? 0 : std::min(requiredPause + more, debounceLeft);
      debouncedTouches.erase(hasty);
    }
  }
  touchEvents.swap(later);
  constexpr float longestStep = 0.1f;  // While a slow device makes a window it doesn't listen either.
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
