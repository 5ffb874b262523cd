/*
 * Places objects relative to another object, to a random spot or to the main camera, and switches
 * parts of a unit on and off by value. The followers recompute their position from scratch on each
 * update, so errors don't add up. Without a target or a camera, they leave the object where it is.
 */
#include "figure/placement.h"

#include <cmath>

#include "engine/core/random.h"
#include "engine/core/world.h"
#include "engine/draw/camera.h"

namespace App::Vis {

using namespace Engine;

void PositionKeeper::LateFrame() {
  if (!ParentTransform) return;
  Vector3 scale = ParentTransform->Scale();
  // With RespectScale, Offset.z is ignored: the object is always one unit further from the camera than its target.
  Vector3 offset = RespectScale ? Vector3(Offset.x * scale.x, Offset.y * scale.y, 1) : Offset;
  Owner()->SetPosition(ParentTransform->Position() + offset);
}

void PositionRandomizer::Created() {
  // Half the size goes to each side: a shift of 4 moves the object by -2 to 2. The depth stays
  // unchanged.
  Vector3 position = Owner()->Position(), extent = RandomizedShift * 0.5f;
  Owner()->SetPosition(
      {position.x + Random.Float(-extent.x, extent.x), position.y + Random.Float(-extent.y, extent.y), position.z});
}

namespace {

Ref<Camera> MainCamera() {
  Ref<Object> camera = World::Current().FindTagged("MainCamera");
  return camera ? camera->Get<Camera>() : nullptr;
}

}  // namespace

void ScreenPosition::SetPosition(Vector2 newPixel) {
  pixel = newPixel;
  // Makes the current zoom the reference for KeepScale, so the scale factor is 1 until the camera
  // zooms again.
  if (Ref<Camera> camera = MainCamera()) originalCamHeight = camera->Size;
}

void ScreenPosition::SetToCenterOfScreen() {
  Ref<Camera> camera = MainCamera();
  if (!camera) return;
  Vector3 center = camera->ViewportToWorld({0.5f, 0.5f});
  Owner()->SetPosition({center.x, center.y, Owner()->Position().z});
}

void ScreenPosition::Frame() {
  Ref<Camera> camera = MainCamera();
  if (!camera) return;
  if (KeepPosition) Owner()->SetPosition(camera->ToWorld(pixel, 0));
  if (InCenterOfScreen) SetToCenterOfScreen();
  if (!KeepScale) return;
  if (originalCamHeight == 0) originalCamHeight = camera->Size;
  Vector3 scale = Owner()->LocalScale();
  // If the reference is 5 and the camera zooms out to 10, the factor is 2: twice the size in the
  // world, the same on the screen.
  float factor = camera->Size / originalCamHeight;
  // Keep the sign of the scale, so that a mirrored object stays mirrored.
  Owner()->SetLocalScale({std::copysign(factor, scale.x), std::copysign(factor, scale.y), factor});
}

void ActiveLimitRoot::Init(int, Visual&, Ref<IEffectManager>) {
  // Hidden parts must be found too, or ValueChanged could never show them.
  limits = Owner()->FindAllInChildren<ActiveLimit>(Include::Inactive);
}

void ActiveLimitRoot::ValueChanged(int value) {
  for (const Ref<ActiveLimit>& limit : limits) {
    if (limit) limit->Owner()->SetActive(limit->From <= value && value <= limit->To);
  }
}

}  // namespace App::Vis
