#pragma once

#include <algorithm>
#include <functional>
#include <span>
#include <string>
#include <vector>

#include "base/vector.h"

namespace Engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

// A finger on the screen; on a desktop the mouse with its button down, as finger 0.
struct Touch {
  int Finger = 0;
  Vector2 Position;  // In pixels from the lower left.
  Vector2 Delta;     // Since the frame before.
  TouchPhase Phase = TouchPhase::Began;

  bool IsOver() const { return Phase == TouchPhase::Ended || Phase == TouchPhase::Cancelled; }
};

// The numbers are those of the window library. Letters and digits are their ASCII characters, small.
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
  Key PhysicalKey = Code;  // What an American keyboard has there: for keys that belong to a hand, whatever they say.
};

// Fingers, mouse and keys. They stand still within a frame, whatever the device reports meanwhile.
class InputState {
public:
  std::span<const Touch> Touches() const { return touches; }
  const Touch* Find(int finger) const;

  // Any of them: a hand may lie on the glass while another finger taps.
  bool WasPressed() const;
  bool WasReleased() const;
  Vector2 Pointer() const { return pointer; }  // The first one; also where the mouse hovers.

  bool WasKeyPressed(Key key) const;  // Not when it only repeats.
  std::span<const KeyEvent> KeyEvents() const { return keyEvents; }
  const std::string& TypedText() const { return typed; }  // Text for whoever has the cursor, as UTF-8.
  float Wheel() const { return wheel; }
  float HorizontalWheel() const { return horizontalWheel; }  // Two fingers on a touchpad; to the right is positive.

  float TapTolerance = 16;  // Pixels that a finger strays which means to stay.

  // Something else lies under the finger now: it has just opened, or what lay on it has gone. Whoever taps on at the same
  // place still means what was there before, and isn't heard until they pause, or until so many seconds are over: the
  // less there is to lose, the fewer. Swipes and taps elsewhere are heard at once, and so are those that `isMeant` tells.
  void DebounceTaps(float seconds = 1, float pause = 0.3f, std::function<bool(Vector2)> isMeant = {}) {
    debounceLeft = seconds;
    pauseLeft = std::min(pause, seconds);
    requiredPause = pause;
    isIntendedAt = std::move(isMeant);
  }
  // Where the next tap pays for something, or gives it away: who taps on calmly, twice a second, doesn't mean it either.
  void DebounceCostlyTaps() { DebounceTaps(2, 0.5f); }
  float DebounceTimeLeft() const {
    return pauseLeft > 0 ? debounceLeft : 0;
  }  // So many seconds until all are heard again.

  // From the device or a script, in the order in which things happen. The next frame sees them; a tap that began
  // and ended since the last one takes two frames, a swipe three. Of taps at one place only one waits for its turn: who
  // hammers on a slow device would else tap on when the finger has long stopped.
  void Press(int finger, Vector2 position);
  void Move(int finger, Vector2 position);
  void Release(int finger, Vector2 position);
  void Cancel(int finger);
  void Hover(Vector2 position) { nextPointer = position; }
  void PressKey(Key key, bool isRepeat = false) { PressKey(key, isRepeat, key); }
  void PressKey(Key key, bool isRepeat, Key place);
  void ReleaseKey(Key key) { ReleaseKey(key, key); }
  void ReleaseKey(Key key, Key place);
  void Type(std::string_view text) { nextTyped += text; }
  void ScrollWheel(float wheelSteps, float sidewaysSteps = 0) {
    nextWheel += wheelSteps;
    nextHorizontalWheel += sidewaysSteps;
  }

  void Sample();  // At the start of a frame.

private:
  struct TouchEvent {
    int finger;
    Vector2 position;
    TouchPhase phase;
  };
  bool IsNear(Vector2 one, Vector2 other) const { return (one - other).Length() <= 4 * TapTolerance; }
  void DropExcessTap(int finger);

  std::vector<Touch> touches;
  std::vector<TouchEvent> touchEvents;
  std::vector<TouchEvent> debouncedTouches;  // They aren't heard unless they swipe.
  Vector2 lastTapPosition;                   // Where the last one that was came down: haste is to tap on there.
  float requiredPause = 0;                   // So long it takes to see what is there now.
  float pauseLeft = 0, debounceLeft = 0;     // Haste ends with either.
  std::function<bool(Vector2)> isIntendedAt;
  std::vector<KeyEvent> keyEvents, nextKeyEvents;
  std::string typed, nextTyped;
  Vector2 pointer, nextPointer;
  float wheel = 0, nextWheel = 0, horizontalWheel = 0, nextHorizontalWheel = 0;
};
inline InputState Input;

}  // namespace Engine
