#pragma once

#include "base/ref.h"
#include "base/vector.h"

namespace Engine {

class Camera;
class Object;

// A touch on the UI.
struct PointerEvent {
  int Finger = 0;
  Vector2 Position;  // In pixels, from the lower left corner of the screen.
  Vector2 Delta;     // Movement since the previous event.
  Vector2 PressPosition;
  Ref<Camera> PressCamera;  // The camera that shows the pressed object.
  Ref<Object> Over;         // The front-most object under the finger.
  Ref<Object> Dragged;      // The object whose DragTarget follows the finger.
};

// Components implement these interfaces to receive touches on their object, including touches that its descendants
// don't handle. A drag never causes a click.
class PressTarget {
public:
  virtual ~PressTarget() = default;
  virtual void OnPointerDown(const PointerEvent&) {}
  // Called when the press ends, wherever the finger is by then. A press usually ends when the finger is lifted, but it
  // can also end earlier, for example when a drag begins.
  virtual void OnPointerUp(const PointerEvent&) {}
  // Called after OnPointerUp if the finger was lifted over the same object.
  virtual void OnPointerClick(const PointerEvent&) {}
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
  virtual void OnDrop(const PointerEvent&) {}  // Called before the dragged object's OnEndDrag.
};

}  // namespace Engine
