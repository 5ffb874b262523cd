#pragma once

#include <functional>

#include "base/event.h"
#include "engine/canvas/pointer.h"
#include "engine/canvas/rectangle.h"
#include "framework/behaviour_god.h"

namespace Lib::Ui {

// Lets the player drag the object, a copy of it or another object. The dragged object is drawn on top of everything
// else. Gestures that can't start a drag are forwarded to the surrounding scroll view, so that players can both scroll
// a list of cards and drag cards out of it.
class DragComponent : public Core::BehaviourGod, public Engine::DragTarget {
public:
  enum class DragObjectType { Keep, Copy, Custom };  // The object itself, a copy, or the result of CustomCreateFunc.
  using DragEvent = ::Event<DragComponent&, const Engine::PointerEvent&>;

  DragObjectType DragType = DragObjectType::Keep;
  // If true, only gestures within RestrictionAngle degrees of DirectionRestriction can start a drag.
  bool UseDragRestriction = false;
  Vector2 DirectionRestriction = {0, 1};
  float RestrictionAngle = 45;
  FIELDS(DragType, UseDragRestriction, DirectionRestriction, RestrictionAngle)

  std::function<Ref<Engine::Object>()> CustomCreateFunc;
  // Replaces the direction check. Only used if UseDragRestriction is true.
  std::function<bool(const Engine::PointerEvent&)> CustomRestrictionFunc;
  DragEvent BeginDragAction;
  DragEvent DragAction;
  DragEvent EndDragAction;
  DragEvent EndRefusedDragAction;  // Raised when the finger is lifted after a gesture that couldn't start a drag.

  Ref<Engine::Object> DraggedObject() const { return draggedObject; }
  // Hands the dragged object over to a drop target. If no target has called this when the drag ends, the component's
  // own object returns to its original position, while a copy or custom object is destroyed.
  Ref<Engine::Object> TakeDraggedObject();
  Vector3 OriginalPos() const { return originalPos; }
  // Returns the finger's greatest distance from where it touched down, in pixels. Also works for gestures that couldn't
  // start a drag.
  float Reach() const { return reach; }
  // Starts the drag now if it was refused when the gesture began. Returns false if there is no such gesture, or if the
  // drag still isn't allowed.
  bool RetryRefusedDrag();

  void OnBeginDrag(const Engine::PointerEvent& event) override;
  void OnDrag(const Engine::PointerEvent& event) override;
  void OnEndDrag(const Engine::PointerEvent& event) override;
  void FocusChanged(bool hasFocus) override;
  void Disabled() override;

protected:
  virtual Ref<Engine::Object> CreateGameObjectCopy();

private:
  bool CanDragStart(const Engine::PointerEvent& event) const;
  void StartDrag(const Engine::PointerEvent& event);
  void MoveToDragPlane(const Engine::PointerEvent& event);
  void SaveTransform();
  void RestoreTransform();
  void SetDraggedPosition(const Engine::PointerEvent& event);

  Ref<Engine::Object> draggedObject;
  Ref<Engine::Object> draggingPlane;
  Ref<Engine::Object> originalParent;
  Vector3 originalPos;
  struct OriginalLayout {  // Relative to the parent, which may have moved since the drag began.
    int index = 0;
    Engine::Anchors anchors;
    Vector2 position, size;
    Vector3 scale;
    float rotation = 0;
  } originalLayout;
  Engine::PointerEvent lastEvent;
  float reach = 0;
  bool canDrag = false;
  bool dragBegun = false;
};
ENUM_NAMES(DragComponent::DragObjectType, Keep, Copy, Custom)

// A drop target for dragged objects.
class DropComponent final : public Core::BehaviourGod, public Engine::DropTarget {
public:
  ::Event<DropComponent&, const Engine::PointerEvent&> DropAction;
  // Listeners replace the default handling, which makes the dropped object a child of the drop target.
  ::Event<DropComponent&, Ref<Engine::Object> /*droppedObject*/, DragComponent&> CustomDropAction;

  void OnDrop(const Engine::PointerEvent& event) override;
};

}  // namespace Lib::Ui
