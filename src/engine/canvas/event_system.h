#pragma once

#include <vector>

#include "base/event.h"
#include "base/fields.h"
#include "engine/canvas/pointer.h"
#include "engine/core/component.h"

namespace Engine {

class ScrollView;
struct Touch;

// Dispatches touches to buttons, lists and all other parts of the UI. Without an enabled EventSystem, the UI ignores
// touches.
class EventSystem final : public Component {
public:
  int DragThreshold = 0;     // How many pixels a finger has to move to start a drag. 0 for TapTolerance.
  bool IsMultiTouch = true;  // If false, only one finger at a time can use the UI.
  FIELDS(DragThreshold, Named("MultiTouch", IsMultiTouch))

  // How many pixels a finger may slip during a tap. A tap that misses a button by up to this distance still counts.
  static float TapTolerance();
  int DragDistance() const { return DragThreshold > 0 ? DragThreshold : int(TapTolerance()); }

  static Ref<EventSystem> Current();
  static Ref<Object> PressedAt(Vector2 pixel);  // Returns the object that a press at exactly this pixel would hit.

  bool IsPointerOver() const;  // Whether the mouse or the first finger is over a part of the UI that catches touches.
  bool IsPointerOver(int finger) const;

  // Gives the keyboard focus to a component, such as a text field.
  void Focus(Ref<Component> component) { focusedComponent = component; }
  bool HasFocus(const Component& component) const { return focusedComponent == &component; }

  void Enabled() override;
  void Disabled() override;

private:
  struct Press {
    PointerEvent Event;
    Ref<Object> Pressed;    // The object whose PressTarget receives this touch.
    Ref<Object> Draggable;  // The object whose DragTarget receives this touch.
    double StartTime = 0;
    bool IsDragging = false;
    Ref<ScrollView> StoppedList;  // The list that this touch stopped, if it was moving fast.
  };
  void HandleTouches();
  bool HasActivePress() const;
  void CancelIdlePresses(bool isOutsideUi);
  void BeginPress(const Touch& touch);
  void MovePress(Press& press, const Touch& touch);
  void EndPress(Press& press, bool isCancelled);

  std::vector<Press> presses;
  Ref<Component> focusedComponent;
  Subscription subscription = {};
};

}  // namespace Engine
