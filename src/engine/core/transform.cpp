/*
 * Stores each object's position, rotation and scale relative to its parent and works out world
 * values from the chain of parents. Changes go through the local setters, which mark the cached
 * matrices of the object and its descendants as invalid; World rebuilds a matrix only when it is
 * next asked for. The setters for world values convert to local ones first. Child lists and
 * indices skip objects that are marked for destruction, though these are still in `children`.
 */
#include "engine/core/transform.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/lifecycle.h"
#include "engine/core/object.h"

namespace Engine {

namespace {

constexpr float degreesToRadians = std::numbers::pi_v<float> / 180;

// Used where a parent's scale is 0: no local scale could restore the world scale then, so the
// result is 0 instead of infinity.
float DivideOrZero(float a, float b) { return b != 0 ? a / b : 0; }

}  // namespace

// The cast is unchecked and relies on every Transform being the base part of an Object.
Object& Transform::Self() { return static_cast<Object&>(*this); }
const Object& Transform::Self() const { return static_cast<const Object&>(*this); }

void Transform::SetLocalPosition(Vector3 newPosition) {
  if (newPosition == position) return;
  position = newPosition;
  TransformChanged();
}

void Transform::SetLocalRotation(float degrees) {
  if (degrees == rotation) return;
  rotation = degrees;
  TransformChanged();
}

void Transform::SetLocalScale(Vector3 newScale) {
  if (newScale == scale) return;
  scale = newScale;
  TransformChanged();
}

// Invalidates first, so that a listener that calls World gets the new matrix. Only this object's
// components are notified, not those of its descendants.
void Transform::TransformChanged() {
  InvalidateWorld();
  if (Self().HasListener(Hook::TransformChanged)) Self().Notify(Hook::TransformChanged, &Component::TransformChanged);
}

// If this object's matrix is already invalid, so are those of all its descendants, and the recursion can stop.
void Transform::InvalidateWorld() {
  if (!isWorldValid) return;
  isWorldValid = false;
  // Counts invalidations, not moves: two moves without a call to World in between raise it once.
  worldVersion++;
  for (Object* child : children) child->InvalidateWorld();
}

const Matrix& Transform::World() const {
  if (isWorldValid) return world;
  Matrix local;
  local.xAxis = {scale.x, 0};
  local.yAxis = {0, scale.y};
  if (rotation != 0) {
    float cosine = std::cos(rotation * degreesToRadians), sine = std::sin(rotation * degreesToRadians);
    // With a scale of (2, 3) and a rotation of 90 degrees, the x axis becomes (0, 2) and the y
    // axis (-3, 0).
    local.xAxis = {cosine * scale.x, sine * scale.x};
    local.yAxis = {-sine * scale.y, cosine * scale.y};
  }
  local.origin = position;
  local.zScale = scale.z;
  // Asking the parent first makes its matrix valid too. A valid matrix therefore implies valid
  // ancestors, which InvalidateWorld relies on when it stops early.
  world = parent ? parent->World() * local : local;
  isWorldValid = true;
  return world;
}

float Transform::Rotation() const {
  if (!parent) return rotation;
  // The area is negative if the parent is mirrored, which also reverses the direction of the rotation.
  return parent->Rotation() + (parent->World().Area() < 0 ? -rotation : rotation);
}

// Multiplies the scales without regard to rotation. If the parent's scale is (2, 1, 1) and the
// child is turned by 90 degrees, x is still the doubled one here, although the matrix stretches
// the child's y axis.
Vector3 Transform::Scale() const {
  if (!parent) return scale;
  Vector3 parentScale = parent->Scale();
  return {parentScale.x * scale.x, parentScale.y * scale.y, parentScale.z * scale.z};
}

void Transform::SetPosition(Vector3 newPosition) {
  SetLocalPosition(parent ? parent->ToLocal(newPosition) : newPosition);
}

// Reverses the calculation in Rotation. For 10 degrees below a mirrored parent at 30, the
// difference is -20 and the local rotation becomes 20, which Rotation turns back into 30 - 20 =
// 10.
void Transform::SetRotation(float degrees) {
  if (!parent) return SetLocalRotation(degrees);
  float localRotation = degrees - parent->Rotation();
  SetLocalRotation(parent->World().Area() < 0 ? -localRotation : localRotation);
}

void Transform::LookAlong(Vector2 direction) {
  if (parent) direction = parent->World().InverseRotate(direction);
  // A zero direction has no angle, so the rotation is left alone.
  if (direction != Vector2()) SetLocalRotation(std::atan2(direction.y, direction.x) / degreesToRadians);
}

Ref<Object> Transform::Parent() const { return parent; }

Ref<Object> Transform::Root() const {
  const Transform* top = this;
  while (top->parent) top = top->parent;
  return const_cast<Object*>(&top->Self());
}

bool Transform::IsDescendantOf(const Object& other) const {
  for (const Object* ancestor = parent; ancestor; ancestor = ancestor->parent) {
    if (ancestor == &other) return true;
  }
  return false;
}

void Transform::SetParent(Ref<Object> newParent, KeepTransform keep) {
  Object* parentObject = Lifecycle::ResolveParent(newParent);
  if (parentObject == parent) return;
  if (parentObject && (parentObject == this || parentObject->IsDescendantOf(Self()))) {
    throw Error("can't move " + Self().Path() + " below itself");
  }
  // The world values have to be read before Move, which changes the parent they depend on.
  Vector3 worldPosition = Position();
  float worldRotation = Rotation();
  Vector3 worldScale = Scale();
  Lifecycle::Current().Move(Self(), parentObject);
  if (keep == KeepTransform::Local) return;
  Vector3 parentScale = parentObject ? parentObject->Scale() : Vector3(1, 1, 1);
  SetPosition(worldPosition);
  SetRotation(worldRotation);
  // The parent's z scale is 0 if its scale was set with only two coordinates. If so, keep the object's own z scale.
  float scaleZ = parentScale.z != 0 ? worldScale.z / parentScale.z : scale.z;
  SetLocalScale({DivideOrZero(worldScale.x, parentScale.x), DivideOrZero(worldScale.y, parentScale.y), scaleZ});
}

// Returns a separate list, so callers can move or destroy children while they go through it.
std::vector<Ref<Object>> Transform::Children() const {
  std::vector<Ref<Object>> alive;
  alive.reserve(children.size());
  for (Object* child : children) {
    if (!child->isMarkedForDestruction) alive.push_back(child);
  }
  return alive;
}

Ref<Object> Transform::Child(int index) const {
  for (Object* child : children) {
    // The index counts down only at living children: if the first of three is marked for
    // destruction, index 0 gives the second. A negative or too large index gives null.
    if (!child->isMarkedForDestruction && index-- == 0) return child;
  }
  return nullptr;
}

int Transform::ChildCount() const {
  return int(std::ranges::count_if(children, [](Object* child) { return !child->isMarkedForDestruction; }));
}

// Counts the living siblings before this object, which matches the numbering that Child uses.
int Transform::SiblingIndex() const {
  int index = 0;
  for (Object* sibling : Lifecycle::Current().Siblings(Self())) {
    if (sibling == this) break;
    if (!sibling->isMarkedForDestruction) index++;
  }
  return index;
}

void Transform::SetSiblingIndex(int index) { Lifecycle::Current().Reorder(Self(), index); }

}  // namespace Engine
