#pragma once

#include <cstdint>
#include <vector>

#include "base/ref.h"
#include "engine/core/matrix.h"

namespace Engine {

class Object;

enum class KeepTransform { World, Local };  // Which transform is preserved when an object gets a new parent.

// An object's place in the scene tree, and its position, rotation (in degrees, counter-clockwise) and scale relative to
// its parent. A negative x scale mirrors the object and its descendants.
class Transform {
public:
  Vector3 LocalPosition() const { return position; }
  float LocalRotation() const { return rotation; }
  Vector3 LocalScale() const { return scale; }
  void SetLocalPosition(Vector3 newPosition);
  void SetLocalX(float x) { SetLocalPosition({x, position.y, position.z}); }
  void SetLocalY(float y) { SetLocalPosition({position.x, y, position.z}); }
  void SetLocalZ(float z) { SetLocalPosition({position.x, position.y, z}); }
  void SetLocalRotation(float degrees);
  void SetLocalScale(Vector3 newScale);
  void SetLocalScale(float factor) { SetLocalScale({factor, factor, scale.z}); }  // Keeps the z scale.

  // In world coordinates.
  Vector3 Position() const { return World().origin; }
  float Rotation() const;
  Vector3 Scale() const;
  void SetPosition(Vector3 newPosition);
  void SetX(float x) { SetPosition({x, Position().y, Position().z}); }
  void SetY(float y) { SetPosition({Position().x, y, Position().z}); }
  void SetZ(float z) { SetPosition({Position().x, Position().y, z}); }
  void SetRotation(float degrees);
  void LookAlong(Vector2 direction);  // Rotates the object so that its local x axis points in this direction.

  const Matrix& World() const;
  Vector3 ToWorld(Vector3 localPoint) const { return World().Apply(localPoint); }
  Vector3 ToLocal(Vector3 worldPoint) const { return World().ApplyInverse(worldPoint); }
  // Changes whenever World() does. Cheaper to compare than the matrix.
  uint32_t WorldVersion() const { return worldVersion; }

  Ref<Object> Parent() const;
  Ref<Object> Root() const;  // The topmost ancestor, or the object itself.
  void SetParent(Ref<Object> newParent, KeepTransform keep = KeepTransform::World);  // Null moves it to the top level.
  bool IsDescendantOf(const Object& other) const;

  // Children for which Destroy has been called are skipped, except by the functions with "Raw" in their name.
  std::vector<Ref<Object>> Children() const;  // A copy, so a loop over it may move or destroy children.
  Ref<Object> Child(int index) const;
  int ChildCount() const;
  int RawChildCount() const { return int(children.size()); }
  // Returns the list itself instead of a copy, so don't change the tree while iterating over it.
  const std::vector<Object*>& RawChildren() const { return children; }
  int SiblingIndex() const;
  void SetSiblingIndex(int index);  // If the index is too high, the object becomes the last child.
  void SetLastSibling() { SetSiblingIndex(INT32_MAX); }

protected:
  Transform() = default;
  ~Transform() = default;

private:
  friend class Object;
  friend class Lifecycle;
  friend class TreeCopy;
  friend class TemplateReader;
  Object& Self();
  const Object& Self() const;
  void TransformChanged();
  void InvalidateWorld();

  Object* parent = nullptr;
  std::vector<Object*> children;
  // These members are adjacent in memory for cache locality: moving an object accesses most of them, in the object
  // itself and in all of its descendants.
  mutable bool isWorldValid = false;
  uint32_t worldVersion = 1;
  unsigned hooks = 0;  // Bit mask of the hooks that the object's components override.
  Vector3 position;
  Vector3 scale = {1, 1, 1};
  float rotation = 0;
  mutable Matrix world;
};

}  // namespace Engine
