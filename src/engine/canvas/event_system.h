#pragma once

#include <vector>

#include "base/event.h"
#include "base/fields.h"
#include "engine/canvas/pointer.h"
#include "engine/core/component.h"

namespace Engine {

class ScrollView;
struct Touch;

// Turns fingers into what happens to buttons, lists and everything else on the UI. While there is none, or it is
// disabled, the UI hears nothing.
class EventSystem final : public Component {
public:
  int DragThreshold = 0;     // Pixels that a finger may stray before it drags; 0 is as far as fingers slip.
  bool IsMultiTouch = true;  // Else only one finger counts here at a time.
  FIELDS(DragThreshold, Named("MultiTouch", IsMultiTouch))

  // How far a finger slips that means to stay, in pixels. It may miss a button by as much.
  static float TapTolerance();
  int DragDistance() const { return DragThreshold > 0 ? DragThreshold : int(TapTolerance()); }

  static Ref<EventSystem> Current();
  static Ref<Object> PressedAt(Vector2 pixel);  // Whoever lies exactly there.

  bool IsPointerOver() const;  // Anything of the UI; the mouse or the first finger.
  bool IsPointerOver(int finger) const;

  // What keys go to: a text field that is being written in.
  void Focus(Ref<Component> on) { focused = on; }
  bool HasFocus(const Component& component) const { return focused == &component; }

  void Enabled() override;
  void Disabled() override;

private:
  struct Press {
    PointerEvent Event;
    Ref<Object> Pressed;    // The one with the PressTarget...
    Ref<Object> Draggable;  // ... and the one with the DragTarget that this finger is for.
    double StartTime = 0;
    bool IsDragging = false;
    Ref<ScrollView> Stopped;  // The list that it has kept from rolling on.
  };
  void RunFrame();
  bool HasActivePress() const;
  void CancelIdlePresses(bool isBesideUi);
  void Begin(const Touch& touch);
  void Move(Press& press, const Touch& touch);
  void End(Press& press, bool isCancelled);

  std::vector<Press> presses;
  Ref<Component> focused;
  Subscription subscription = {};
};

}  // namespace Engine
