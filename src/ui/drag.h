#pragma once

#include <functional>

#include "base/event.h"
#include "engine/canvas/pointer.h"
#include "engine/canvas/rectangle.h"
#include "framework/behaviour_god.h"

namespace Lib::Ui {

// Lets the player drag the object, a copy of it or another object, above everything else on the screen. Gestures that
// can't start a drag are passed on to the surrounding list, so that a list of cards can be scrolled and its cards
// dragged.
class DragComponent : public Core::BehaviourGod, public Engine::DragTarget {
public:
  enum class DragObjectType { Keep, Copy, Custom };  // The object itself, a copy, or the result of CustomCreateFunc.
  using DragEvent = ::Event<DragComponent&, const Engine::PointerEvent&>;

  DragObjectType DragType = DragObjectType::Keep;
  // If true, only gestures in the direction DirectionRestriction can start a drag. RestrictionAngle is the tolerance in
  // degrees.
  bool UseDragRestriction = false;
  Vector2 DirectionRestriction = {0, 1};
  float RestrictionAngle = 45;
  FIELDS(DragType, UseDragRestriction, DirectionRestriction, RestrictionAngle)

  std::function<Ref<Engine::Object>()> CustomCreateFunc;
  // Replaces the check of the direction. Only used if UseDragRestriction is true.
  std::function<bool(const Engine::PointerEvent&)> CustomRestrictionFunc;
  DragEvent BeginDragAction;
  DragEvent DragAction;
  DragEvent EndDragAction;

  Ref<Engine::Object> DraggedObject() const { return draggedObject; }
  // Lets a drop target keep the dragged object. If no target takes it, the end of the drag puts the component's own
  // object back, and destroys any other.
  Ref<Engine::Object> TakeDraggedObject();
  Vector3 OriginalPos() const { return originalPos; }

  void OnBeginDrag(const Engine::PointerEvent& event) override;
  void OnDrag(const Engine::PointerEvent& event) override;
  void OnEndDrag(const Engine::PointerEvent& event) override;
  void FocusChanged(bool hasFocus) override;
  void Disabled() override;

protected:
  virtual Ref<Engine::Object> CreateGameObjectCopy();

private:
  bool CanDragStart(const Engine::PointerEvent& event) const;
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
  bool canDrag = false;
  bool dragBegun = false;
};
ENUM_NAMES(DragComponent::DragObjectType, Keep, Copy, Custom)

// A target on which dragged objects can be dropped.
class DropComponent final : public Core::BehaviourGod, public Engine::DropTarget {
public:
  ::Event<DropComponent&, const Engine::PointerEvent&> DropAction;
  // Decides what happens to a dropped object. Without listeners, the object becomes a child of this one.
  ::Event<DropComponent&, Ref<Engine::Object> /*droppedObject*/, DragComponent&> CustomDropAction;

  void OnDrop(const Engine::PointerEvent& event) override;
};

}  // namespace Lib::Ui
