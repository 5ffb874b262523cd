#pragma once

#include "base/ref.h"
#include "base/vector.h"

namespace Engine {

class Camera;
class Object;

// What one finger does on the UI.
struct PointerEvent {
  int Finger = 0;
  Vector2 Position;  // In pixels from the lower left of the screen.
  Vector2 Delta;     // Since the event before.
  Vector2 PressPosition;
  Ref<Camera> PressCamera;  // Which saw what was pressed.
  Ref<Object> Over;         // The front-most thing under the finger now.
  Ref<Object> Dragged;      // The one whose DragTarget follows the finger.
};

// Components that are also one of these hear of fingers on their object, and on what lies on it and doesn't listen
// itself. A finger that drags something clicks nothing.
class PressTarget {
public:
  virtual ~PressTarget() = default;
  virtual void OnPointerDown(const PointerEvent&) {}
  virtual void OnPointerUp(const PointerEvent&) {}     // Wherever the finger is by then.
  virtual void OnPointerClick(const PointerEvent&) {}  // After the up, when it came off where it went down.
};

class DragTarget {
public:
  virtual ~DragTarget() = default;
  virtual void OnBeginDrag(const PointerEvent&) {}
  virtual void OnDrag(const PointerEvent&) {}
  virtual void OnEndDrag(const PointerEvent&) {}
};

class DropTarget {
public:
  virtual ~DropTarget() = default;
  virtual void OnDrop(const PointerEvent&) {}  // Before the OnEndDrag of what is dropped.
};

}  // namespace Engine
