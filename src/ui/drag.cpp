#include "ui/drag.h"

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

static float AngleOf(Vector2 direction) {
  return std::atan2(direction.y, direction.x) * 180 / std::numbers::pi_v<float>;
}

bool DragComponent::CanDragStart(const PointerEvent& event) const {
  if (!UseDragRestriction) return true;
  if (CustomRestrictionFunc) return CustomRestrictionFunc(event);
  float difference = std::remainder(AngleOf(DirectionRestriction) - AngleOf(event.Delta), 360.f);
  return std::abs(difference) <= RestrictionAngle;
}

Ref<Engine::Object> DragComponent::CreateGameObjectCopy() { return Engine::Instantiate(Ref<Engine::Object>(Owner())); }

void DragComponent::OnBeginDrag(const PointerEvent& event) {
  canDrag = CanDragStart(event);
  dragBegun = true;
  if (!canDrag) {
    if (Ref<Engine::ScrollView> list = FindParent<Engine::ScrollView>()) list->OnBeginDrag(event);
    return;
  }
  switch (DragType) {
    case DragObjectType::Keep: dragged = Owner(); break;
    case DragObjectType::Copy: dragged = CreateGameObjectCopy(); break;
    case DragObjectType::Custom: dragged = CustomCreateFunc ? CustomCreateFunc() : nullptr; break;
  }
  if (dragged) MoveToDragPlane(event);
  BeginDragAction(*this, event);
}

void DragComponent::MoveToDragPlane(const PointerEvent& event) {
  originalPos = Owner()->Position();
  originalParent = Owner()->Parent();
  Ref<Engine::Rectangle> rectangle = Owner()->GetOrAdd<Engine::Rectangle>();
  originalLayout = {Owner()->SiblingIndex(),       {rectangle->AnchorMin(), rectangle->AnchorMax()},
                    rectangle->AnchoredPosition(), rectangle->SizeDelta(),
                    Owner()->LocalScale(),         Owner()->LocalRotation()};
  Vector2 size = rectangle->Size();
  Vector3 scale = Owner()->Scale();
  draggingPlane = FindParent<Engine::Canvas>()->Owner();
  dragged->SetParent(draggingPlane);
  // Keep the size on the screen, although the anchors and the parent's scale have changed.
  if (DragType != DragObjectType::Custom) {
    Ref<Engine::Rectangle> draggedRectangle = dragged->GetOrAdd<Engine::Rectangle>();
    draggedRectangle->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    draggedRectangle->SetSize(size);
    float planeScale = draggingPlane->Scale().x;
    if (planeScale != 0) dragged->SetLocalScale({scale.x / planeScale, scale.y / planeScale, 1});
  }
  dragged->Add<Engine::IgnoreTouches>();
  SetDraggedPosition(event);
  Ref<Engine::Canvas> canvas = UiManager::InsertCanvas(*dragged);
  canvas->Layer = Engine::SortingLayer::UI_fg;
  canvas->Order = DraggedOrder;
}

void DragComponent::RestoreTransform() {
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
  dragged->SetPosition(camera->ToWorld(event.Position, draggingPlane->Position().z));
  dragged->SetRotation(draggingPlane->Rotation());
}

Ref<Engine::Object> DragComponent::TakeDraggedObject() {
  Ref<Engine::Object> object = std::exchange(dragged, nullptr);
  if (!object) return nullptr;
  if (Ref<Engine::IgnoreTouches> ignore = object->Get<Engine::IgnoreTouches>()) ignore->DestroyNow();
  if (Ref<Engine::Raycaster> raycaster = object->Get<Engine::Raycaster>()) raycaster->DestroyNow();
  if (Ref<Engine::Canvas> canvas = object->Get<Engine::Canvas>()) canvas->DestroyNow();
  return object;
}

void DragComponent::OnDrag(const PointerEvent& event) {
  if (!dragBegun) return;
  if (canDrag) {
    if (dragged) SetDraggedPosition(event);
    DragAction(*this, event);
  } else if (Ref<Engine::ScrollView> list = FindParent<Engine::ScrollView>()) {
    list->OnDrag(event);
  }
}

void DragComponent::OnEndDrag(const PointerEvent& event) {
  if (!std::exchange(dragBegun, false)) return;
  if (!canDrag) {
    if (Ref<Engine::ScrollView> list = FindParent<Engine::ScrollView>()) list->OnEndDrag(event);
    return;
  }
  Ref<Engine::Object> released = TakeDraggedObject();
  if (released == Owner() && originalParent) RestoreTransform();
  else if (released) released->Destroy();
  EndDragAction(*this, event);
}

// Ends the drag, because a phone call or another app has interrupted it.
void DragComponent::FocusChanged(bool) {
  if (!dragBegun) return;
  OnEndDrag({});
  canDrag = false;
}

// For example, the list is being refilled or the scene is closing. The dragged copy has to go, too.
void DragComponent::Disabled() {
  if (dragBegun && dragged != Owner()) OnEndDrag({});
}

void DropComponent::OnDrop(const PointerEvent& event) {
  Ref<DragComponent> drag = event.Dragged ? event.Dragged->Get<DragComponent>() : nullptr;
  Ref<Engine::Object> dropped = drag ? drag->TakeDraggedObject() : nullptr;
  DropAction(*this, event);
  if (!dropped) return;
  Evt::Event{Evt::Types::UiDrop, Owner()->Name}.Send();
  if (CustomDropAction.HasListeners()) CustomDropAction(*this, dropped, *drag);
  else dropped->SetParent(Owner());
}

}  // namespace Lib::Ui
