#pragma once

#include <cstdint>
#include <vector>

#include "base/ref.h"
#include "engine/core/matrix.h"

namespace Engine {

class Object;

enum class KeepTransform { World, Local };  // What stays as it was when an object gets a new parent.

// Where an object hangs in the scene's tree and where it stands: its place, turn (in degrees, counter-clockwise)
// and scale within its parent. A negative x scale mirrors it with all that is on it.
class Transform {
public:
  Vector3 LocalPosition() const { return position; }
  float LocalRotation() const { return rotation; }
  Vector3 LocalScale() const { return scale; }
  void SetLocalPosition(Vector3 to);
  void SetLocalX(float x) { SetLocalPosition({x, position.y, position.z}); }
  void SetLocalY(float y) { SetLocalPosition({position.x, y, position.z}); }
  void SetLocalZ(float z) { SetLocalPosition({position.x, position.y, z}); }
  void SetLocalRotation(float degrees);
  void SetLocalScale(Vector3 to);
  void SetLocalScale(float flat) { SetLocalScale({flat, flat, scale.z}); }

  // In the world.
  Vector3 Position() const { return World().origin; }
  float Rotation() const;
  Vector3 Scale() const;
  void SetPosition(Vector3 to);
  void SetX(float x) { SetPosition({x, Position().y, Position().z}); }
  void SetY(float y) { SetPosition({Position().x, y, Position().z}); }
  void SetZ(float z) { SetPosition({Position().x, Position().y, z}); }
  void SetRotation(float degrees);
  void LookAlong(Vector2 direction);  // Turns the local x axis there.

  const Matrix& World() const;
  Vector3 ToWorld(Vector3 localPoint) const { return World().Apply(localPoint); }
  Vector3 ToLocal(Vector3 worldPoint) const { return World().ApplyInverse(worldPoint); }
  uint32_t WorldVersion() const {
    return worldVersion;
  }  // Changes whenever World() does, so that nobody need compare matrices.

  Ref<Object> Parent() const;
  Ref<Object> Root() const;                                                   // The topmost one, maybe itself.
  void SetParent(Ref<Object> to, KeepTransform keep = KeepTransform::World);  // None is the root of the scene.
  bool IsDescendantOf(const Object& other) const;

  // Objects that are being destroyed are no longer among them; only RawChildCount has them until the frame ends.
  std::vector<Ref<Object>> Children() const;  // As they are now: the loop may move or destroy them.
  Ref<Object> Child(int index) const;
  int ChildCount() const;
  int RawChildCount() const { return int(children.size()); }
  const std::vector<Object*>& RawChildren() const { return children; }  // For the engine: nothing may change meanwhile.
  int SiblingIndex() const;
  void SetSiblingIndex(int index);  // Beyond the last is last.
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
  // Near to each other, because whatever moves looks at them, and at those of all below it.
  mutable bool isWorldValid = false;
  uint32_t worldVersion = 1;
  unsigned hooks = 0;  // Of all the object's components.
  Vector3 position;
  Vector3 scale = {1, 1, 1};
  float rotation = 0;
  mutable Matrix world;
};

}  // namespace Engine
