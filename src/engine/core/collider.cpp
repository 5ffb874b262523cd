/*
 * Finds the object under a touch and notifies it of presses and releases. Enabled colliders
 * register with the current world's Picker, which goes through the viewers from front to back,
 * asks each for the world point behind the pixel and tests the colliders against it. The Picker
 * remembers which object each finger pressed, so the release reaches that object wherever the
 * finger ends up.
 */
#include "engine/core/collider.h"

#include <algorithm>
#include <cmath>

#include "engine/core/input.h"
#include "engine/core/world.h"

namespace Engine {

void Collider::Enabled() { World::Current().Pointer.colliders.push_back(this); }
void Collider::Disabled() { std::erase(World::Current().Pointer.colliders, this); }

bool BoxCollider::Contains(Vector3 worldPoint) const {
  // Testing in local coordinates takes the object's rotation and scale into account. Points
  // exactly on the edge count as inside: with a width of 1, x = 0.5 gives 1 <= 1.
  Vector2 localPoint = Owner()->ToLocal(worldPoint).xy() - Offset;
  return std::abs(localPoint.x) * 2 <= Size.x && std::abs(localPoint.y) * 2 <= Size.y;
}

Rect BoxCollider::WorldBounds() const {
  const Matrix& world = Owner()->World();
  Vector2 centre = world.Apply(Offset).xy();
  // The absolute half axes add up to the upright rectangle around the turned box. A 4 x 2 box
  // turned by 90 degrees has right = (0, 2) and up = (-1, 0), so its half size is (1, 2).
  Vector2 right = world.Rotate({Size.x / 2, 0}), up = world.Rotate({0, Size.y / 2});
  Vector2 halfSize = {std::abs(right.x) + std::abs(up.x), std::abs(right.y) + std::abs(up.y)};
  return Rect::Between(centre - halfSize, centre + halfSize);
}

bool CircleCollider::Contains(Vector3 worldPoint) const {
  Rect bounds = WorldBounds();
  // The bounds are a square whose width is the diameter, so twice the distance is compared. Under
  // uneven scaling, the shape remains a circle.
  return (worldPoint.xy() - bounds.Center()).Length() * 2 <= bounds.width;
}

Rect CircleCollider::WorldBounds() const {
  const Matrix& world = Owner()->World();
  Vector2 centre = world.Apply(Offset).xy();
  float radius = Radius * std::max(world.xAxis.Length(), world.yAxis.Length());
  return Rect::Between(centre - Vector2(radius, radius), centre + Vector2(radius, radius));
}

Ref<Object> Picker::ObjectAt(Vector2 pixel, bool onlyPressable) const {
  std::vector<Viewer*> viewers = Viewers;  // Sorted from front to back.
  // Stable, so that viewers of equal depth keep their order in Viewers.
  std::ranges::stable_sort(viewers, std::greater(), &Viewer::Depth);
  for (Viewer* viewer : viewers) {
    if (!viewer->IsOnScreen()) continue;
    Object* frontmost = nullptr;
    for (Collider* collider : colliders) {
      Object* object = collider->Owner();
      if (object->IsDying() || !viewer->IsLayerVisible(object->Layer)) continue;
      if (onlyPressable && !object->HasListener(Hook::PointerDown) && !object->HasListener(Hook::PointerUp)) continue;
      // With some viewers, the world point under a pixel depends on the depth, so it is calculated
      // for each object's own z.
      float z = object->Position().z;
      if (!collider->Contains(viewer->ToWorld(pixel, z))) continue;
      // The nearest object is in front, or if several are equally near, the one that comes last in the scene tree.
      auto comesLater = [&] { return World::Current().TreeOrder(*object) > World::Current().TreeOrder(*frontmost); };
      float frontZ = frontmost ? frontmost->Position().z : 0;
      if (!frontmost || z < frontZ || (z == frontZ && comesLater())) frontmost = object;
    }
    // A hit in this viewer hides everything that viewers further back show at the pixel.
    if (frontmost) return frontmost;
  }
  return nullptr;
}

void Picker::RunFrame() {
  for (const Touch& touch : Input.Touches()) {
    if (touch.Phase == TouchPhase::Began) {
      if (Ref<Object> object = ObjectAt(touch.Position)) {
        presses.push_back({touch.Finger, object});
        object->Notify(Hook::PointerDown, &Component::PointerDown);
      }
    } else if (touch.IsOver()) {
      auto press = std::ranges::find(presses, touch.Finger, &Press::finger);
      // The touch began where there was no pressable object.
      if (press == presses.end()) continue;
      Ref<Object> object = press->object;
      presses.erase(press);
      // A touch that is over without having Ended counts as not being over the object, so
      // PointerUp receives false.
      bool isStillOver = object && touch.Phase == TouchPhase::Ended && ObjectAt(touch.Position) == object;
      if (object) object->Notify(Hook::PointerUp, &Component::PointerUp, isStillOver);
    }
  }
}

}  // namespace Engine
