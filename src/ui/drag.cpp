/*
 * Lets UI objects be dragged and dropped onto targets. The start of a drag is either accepted,
 * which lifts the object, a copy or a custom object onto the parent canvas, or refused, which
 * passes the gesture to the surrounding scroll view. Whoever takes the dragged object first, the
 * drop target or the end of the drag, decides what becomes of it. Interruptions go through the
 * same ending as a normal release.
 */
#include "ui/drag.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/canvas/canvas.h"
#include "engine/canvas/scroll_view.h"
#include "engine/core/templates.h"
#include "engine/core/world.h"
#include "ui/event.h"
#include "ui/ui_manager.h"

namespace Lib::Ui {

using Engine::PointerEvent;

constexpr int DraggedOrder = 32767;  // Above all windows.

static float AngleInDegrees(Vector2 direction) {
  return std::atan2(direction.y, direction.x) * 180 / std::numbers::pi_v<float>;
}

bool DragComponent::CanDragStart(const PointerEvent& event) const {
  if (!UseDragRestriction) return true;
  if (CustomRestrictionFunc) return CustomRestrictionFunc(event);
  // The remainder wraps the difference into -180 to 180 degrees. With directions of 170 and -170
  // degrees, 340 becomes -20, so the angle compared is 20.
  float angleDifference = std::remainder(AngleInDegrees(DirectionRestriction) - AngleInDegrees(event.Delta), 360.f);
  return std::abs(angleDifference) <= RestrictionAngle;
}

Ref<Engine::Object> DragComponent::CreateGameObjectCopy() { return Engine::Instantiate(Ref<Engine::Object>(Owner())); }

void DragComponent::OnBeginDrag(const PointerEvent& event) {
  canDrag = CanDragStart(event);
  dragBegun = true;
  lastEvent = event;
  reach = 0;
  if (canDrag) StartDrag(event);
  else if (Ref<Engine::ScrollView> scrollView = FindParent<Engine::ScrollView>()) scrollView->OnBeginDrag(event);
}

// Turns a refused drag into a real one once the restriction allows it, using the latest pointer
// event. The scroll view's drag is ended first, so that it doesn't keep following the same
// gesture.
bool DragComponent::RetryRefusedDrag() {
  if (!dragBegun || canDrag || !CanDragStart(lastEvent)) return false;
  if (Ref<Engine::ScrollView> scrollView = FindParent<Engine::ScrollView>()) scrollView->OnEndDrag(lastEvent);
  canDrag = true;
  StartDrag(lastEvent);
  return true;
}

void DragComponent::StartDrag(const PointerEvent& event) {
  switch (DragType) {
    case DragObjectType::Keep: draggedObject = Owner(); break;
    case DragObjectType::Copy: draggedObject = CreateGameObjectCopy(); break;
    // Without a created object the drag still runs and its actions are called, but nothing follows
    // the pointer.
    case DragObjectType::Custom: draggedObject = CustomCreateFunc ? CustomCreateFunc() : nullptr; break;
  }
  if (draggedObject) MoveToDragPlane(event);
  BeginDragAction(*this, event);
}

void DragComponent::SaveTransform() {
  originalPos = Owner()->Position();
  originalParent = Owner()->Parent();
  Ref<Engine::Rectangle> rectangle = Owner()->GetOrAdd<Engine::Rectangle>();
  originalLayout = {Owner()->SiblingIndex(),       {rectangle->AnchorMin(), rectangle->AnchorMax()},
                    rectangle->AnchoredPosition(), rectangle->SizeDelta(),
                    Owner()->LocalScale(),         Owner()->LocalRotation()};
}

void DragComponent::MoveToDragPlane(const PointerEvent& event) {
  // The transform, size and scale have to be read before SetParent below, because with Keep the
  // dragged object is the owner itself.
  SaveTransform();
  Vector2 size = Get<Engine::Rectangle>()->Size();
  Vector3 scale = Owner()->Scale();
  draggingPlane = FindParent<Engine::Canvas>()->Owner();
  draggedObject->SetParent(draggingPlane);
  // Keep the object's size on the screen, even though its anchors and its parent's scale have changed.
  if (DragType != DragObjectType::Custom) {
    Ref<Engine::Rectangle> draggedRectangle = draggedObject->GetOrAdd<Engine::Rectangle>();
    draggedRectangle->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    draggedRectangle->SetSize(size);
    float planeScale = draggingPlane->Scale().x;
    // A scale of 1.5 on a plane scaled by 0.5 needs a local scale of 3. A plane scale of 0 would
    // mean dividing by zero.
    if (planeScale != 0) draggedObject->SetLocalScale({scale.x / planeScale, scale.y / planeScale, 1});
  }
  draggedObject->Add<Engine::IgnoreTouches>();
  SetDraggedPosition(event);
  Ref<Engine::Canvas> canvas = UiManager::InsertCanvas(*draggedObject);
  canvas->Layer = Engine::SortingLayer::UI_fg;
  canvas->Order = DraggedOrder;
}

void DragComponent::RestoreTransform() {
  // The parent comes first because the sibling index and local values are relative to it. The
  // anchors come before the size and position, which are measured from them.
  Owner()->SetParent(originalParent);
  Owner()->SetSiblingIndex(originalLayout.index);
  Owner()->SetLocalRotation(originalLayout.rotation);
  Owner()->SetLocalScale(originalLayout.scale);
  Ref<Engine::Rectangle> rectangle = Get<Engine::Rectangle>();
  rectangle->SetAnchors(originalLayout.anchors.Min, originalLayout.anchors.Max);
  rectangle->SetSizeDelta(originalLayout.size);
  rectangle->SetAnchoredPosition(originalLayout.position);
}

void DragComponent::SetDraggedPosition(const PointerEvent& event) {
  Ref<Engine::Camera> camera = event.PressCamera;
  if (!camera) camera = draggingPlane->Get<Engine::Canvas>()->ViewCamera();
  if (!camera) return;
  draggedObject->SetPosition(camera->ToWorld(event.Position, draggingPlane->Position().z));
  draggedObject->SetRotation(draggingPlane->Rotation());
}

// Hands over the dragged object once and strips the components that were only needed while
// dragging. Later calls return null, so after a drop OnEndDrag neither restores nor destroys the
// object.
Ref<Engine::Object> DragComponent::TakeDraggedObject() {
  Ref<Engine::Object> object = std::exchange(draggedObject, nullptr);
  if (!object) return nullptr;
  if (Ref<Engine::IgnoreTouches> ignoreTouches = object->Get<Engine::IgnoreTouches>()) ignoreTouches->DestroyNow();
  if (Ref<Engine::Raycaster> raycaster = object->Get<Engine::Raycaster>()) raycaster->DestroyNow();
  if (Ref<Engine::Canvas> canvas = object->Get<Engine::Canvas>()) canvas->DestroyNow();
  return object;
}

void DragComponent::OnDrag(const PointerEvent& event) {
  if (!dragBegun) return;
  lastEvent = event;
  // Keeps the farthest distance from the press: moving 50 units away and back to 10 leaves 50.
  reach = std::max(reach, (event.Position - event.PressPosition).Length());
  if (canDrag) {
    if (draggedObject) SetDraggedPosition(event);
    DragAction(*this, event);
  } else if (Ref<Engine::ScrollView> scrollView = FindParent<Engine::ScrollView>()) {
    scrollView->OnDrag(event);
  }
}

void DragComponent::OnEndDrag(const PointerEvent& event) {
  if (!dragBegun) return;
  // Cleared before the actions run, so that a handler which disables this component doesn't end
  // the drag a second time.
  dragBegun = false;
  if (!canDrag) {
    if (Ref<Engine::ScrollView> scrollView = FindParent<Engine::ScrollView>()) scrollView->OnEndDrag(event);
    EndRefusedDragAction(*this, event);
    return;
  }
  Ref<Engine::Object> releasedObject = TakeDraggedObject();
  if (releasedObject == Owner() && originalParent) RestoreTransform();
  else if (releasedObject) releasedObject->Destroy();
  EndDragAction(*this, event);
}

// Ends the drag if it is interrupted by a phone call or another app.
void DragComponent::FocusChanged(bool) {
  if (!dragBegun) return;
  OnEndDrag({});
  canDrag = false;
}

// Removes the dragged copy if the component is disabled during the drag, for example because its list is refilled or
// the scene closes.
void DragComponent::Disabled() {
  // A drag that moves the owner itself is left alone here. A refused drag does end, because its
  // dragged object is null, and so the scroll view is told as well.
  if (dragBegun && draggedObject != Owner()) OnEndDrag({});
}

void DropComponent::OnDrop(const PointerEvent& event) {
  Ref<DragComponent> drag = event.Dragged ? event.Dragged->Get<DragComponent>() : nullptr;
  Ref<Engine::Object> droppedObject = drag ? drag->TakeDraggedObject() : nullptr;
  // Runs even if nothing was taken, whereas the UiDrop event and the reparenting need an object.
  DropAction(*this, event);
  if (!droppedObject) return;
  Evt::Event{Evt::Types::UiDrop, Owner()->Name}.Send();
  if (CustomDropAction.HasListeners()) CustomDropAction(*this, droppedObject, *drag);
  else droppedObject->SetParent(Owner());
}

}  // namespace Lib::Ui
