#pragma once

#include <algorithm>
#include <functional>
#include <span>
#include <string>
#include <vector>

#include "base/vector.h"

namespace Engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

// A finger on the screen. On a desktop, the mouse is finger 0 while its button is pressed.
struct Touch {
  int Finger = 0;
  Vector2 Position;  // In pixels from the lower left corner of the screen.
  Vector2 Delta;     // Movement since the previous frame.
  TouchPhase Phase = TouchPhase::Began;

  bool IsOver() const { return Phase == TouchPhase::Ended || Phase == TouchPhase::Cancelled; }
};

// A key on the keyboard. The values are the window library's key codes. For letters and digits, that is the ASCII code
// of the lower-case character.
enum class Key {
  Backspace = 8,
  Tab = 9,
  Enter = 13,
  Back = 27,
  Space = 32,
  Plus = '+',
  Minus = '-',
  Equals = '=',
  Delete = 127,
  F1 = 0x4000003a,
  Right = 0x4000004f,
  Left = 0x40000050,
  Down = 0x40000051,
  Up = 0x40000052,
  Home = 0x4000004a,
  End = 0x4000004d,
  KeypadMinus = 0x40000056,
  KeypadPlus = 0x40000057,
};

struct KeyEvent {
  Key Code = Key::Back;
  bool IsDown = false;
  bool IsRepeat = false;
  // The letter at this position on a US keyboard, or Code if there is none. For controls that depend on a key's
  // position rather than its letter.
  Key PhysicalKey = Code;
};

// The state of the touches, the mouse and the keyboard. Doesn't change during a frame.
class InputState {
public:
  std::span<const Touch> Touches() const { return touches; }
  const Touch* Find(int finger) const;

  // True if any touch began or ended this frame. Other fingers may still be on the screen.
  bool WasPressed() const;
  bool WasReleased() const;
  // The position of the first finger, or of the mouse, even while no button is pressed.
  Vector2 Pointer() const { return pointer; }

  bool WasKeyPressed(Key key) const;  // Ignores key repeat.
  std::span<const KeyEvent> KeyEvents() const { return keyEvents; }
  const std::string& TypedText() const { return typedText; }  // For the text field that is being edited. In UTF-8.
  float Wheel() const { return wheel; }
  float HorizontalWheel() const { return horizontalWheel; }  // From a touchpad, for example. Positive to the right.

  float TapTolerance = 16;  // How many pixels a finger may move by accident during a tap.

  // Call this when something different appears under the player's finger, for example when a window opens or closes.
  // The player may not have noticed it yet, so further taps in the same place are ignored until the player has paused
  // for `pause` seconds, or until `seconds` have passed. Use short times where an accidental tap does little harm.
  // Swipes, taps elsewhere and taps for which `isIntended` returns true aren't ignored.
  void DebounceTaps(float seconds = 1, float pause = 0.3f, std::function<bool(Vector2)> isIntended = {}) {
    debounceLeft = seconds;
    pauseLeft = std::min(pause, seconds);
    requiredPause = pause;
    isIntendedAt = std::move(isIntended);
  }
  // Use this if the next tap would spend or give away something. Also ignores slow repeated taps, about two per second.
  void DebounceCostlyTaps() { DebounceTaps(2, 0.5f); }
  // Returns the maximum number of seconds for which taps will still be ignored.
  float DebounceTimeLeft() const { return pauseLeft > 0 ? debounceLeft : 0; }

  // Called by the host or a script, in the order the events occur. The events take effect in the next frame. A tap that
  // began and ended since the previous frame is spread over two frames, a swipe over three. If the player taps
  // repeatedly in the same place, at most one tap is queued. Otherwise, a slow device would still be handling taps
  // after the player had stopped.
  void Press(int finger, Vector2 position);
  void Move(int finger, Vector2 position);
  void Release(int finger, Vector2 position);
  void Cancel(int finger);
  void Hover(Vector2 position) { nextPointer = position; }
  void PressKey(Key key, bool isRepeat = false) { PressKey(key, isRepeat, key); }
  void PressKey(Key key, bool isRepeat, Key physicalKey);
  void ReleaseKey(Key key) { ReleaseKey(key, key); }
  void ReleaseKey(Key key, Key physicalKey);
  void Type(std::string_view text) { nextTyped += text; }
  void ScrollWheel(float wheelSteps, float sidewaysSteps = 0) {
    nextWheel += wheelSteps;
    nextHorizontalWheel += sidewaysSteps;
  }

  void Sample();  // Called at the start of each frame.

private:
  struct TouchEvent {
    int finger;
    Vector2 position;
    TouchPhase phase;
  };
  bool IsNear(Vector2 a, Vector2 b) const { return (a - b).Length() <= 4 * TapTolerance; }
  void DropRepeatedTap(int finger);
  void HandleTouchEvents();
  void BeginTouch(const TouchEvent& event);
  // Handles an event of an ignored touch. If the touch turns out to be a swipe, begins it and returns true: the event
  // then has to wait for the next frame.
  bool ContinueDebouncedTouch(const TouchEvent& event);

  std::vector<Touch> touches;
  std::vector<TouchEvent> touchEvents;
  std::vector<TouchEvent> debouncedTouches;  // Touches that are ignored unless they become swipes.
  Vector2 lastTapPosition;  // The start of the last touch that wasn't ignored. Only taps near it are ignored.
  float requiredPause = 0;  // How many seconds the player has to pause before taps count again.
  // Taps are ignored while pauseLeft is above 0. The pause can't last longer than debounceLeft.
  float pauseLeft = 0, debounceLeft = 0;
  std::function<bool(Vector2)> isIntendedAt;
  std::vector<KeyEvent> keyEvents, nextKeyEvents;
  std::string typedText, nextTyped;
  Vector2 pointer, nextPointer;
  float wheel = 0, nextWheel = 0, horizontalWheel = 0, nextHorizontalWheel = 0;
};
inline InputState Input;

}  // namespace Engine
