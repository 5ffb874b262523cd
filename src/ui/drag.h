#pragma once

#include <functional>

#include "base/event.h"
#include "engine/canvas/pointer.h"
#include "engine/canvas/rectangle.h"
#include "framework/behaviour_god.h"

namespace Lib::Ui {

// Lets a finger carry its object, a copy of it or something else above everything on the screen. A gesture that isn't
// for it goes to the list around it, so that a list of cards can be scrolled and dragged from.
class DragComponent : public Core::BehaviourGod, public Engine::DragTarget {
public:
  enum class DragObjectType { Keep, Copy, Custom };  // The object itself, a copy, or what CustomCreateFunc makes.
  using DragEvent = ::Event<DragComponent&, const Engine::PointerEvent&>;

  DragObjectType DragType = DragObjectType::Keep;
  bool UseDragRestriction = false;  // Only gestures in this direction, give or take so many degrees, drag.
  Vector2 DirectionRestriction = {0, 1};
  float RestrictionAngle = 45;
  FIELDS(DragType, UseDragRestriction, DirectionRestriction, RestrictionAngle)

  std::function<Ref<Engine::Object>()> CustomCreateFunc;
  std::function<bool(const Engine::PointerEvent&)> CustomRestrictionFunc;  // Instead of the direction.
  DragEvent BeginDragAction;
  DragEvent DragAction;
  DragEvent EndDragAction;

  Ref<Engine::Object> DraggedObject() const { return dragged; }
  Ref<Engine::Object> TakeDraggedObject();  // For whoever it is dropped on: it is an ordinary one again, and stays.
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
  void RestoreTransform();
  void SetDraggedPosition(const Engine::PointerEvent& event);

  Ref<Engine::Object> dragged;
  Ref<Engine::Object> draggingPlane;
  Ref<Engine::Object> originalParent;
  Vector3 originalPos;
  struct OriginalLayout {  // Within the parent, which may have moved meanwhile.
    int index = 0;
    Engine::Anchors anchors;
    Vector2 at, size;
    Vector3 scale;
    float rotation = 0;
  } originalLayout;
  bool canDrag = false;
  bool dragBegun = false;
};
ENUM_NAMES(DragComponent::DragObjectType, Keep, Copy, Custom)

// Where dragged things can be let go.
class DropComponent final : public Core::BehaviourGod, public Engine::DropTarget {
public:
  ::Event<DropComponent&, const Engine::PointerEvent&> DropAction;
  ::Event<DropComponent&, Ref<Engine::Object> /*dropped*/, DragComponent&>
      CustomDropAction;  // Else it keeps what falls on it.

  void OnDrop(const Engine::PointerEvent& event) override;
};

}  // namespace Lib::Ui
