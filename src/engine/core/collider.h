#pragma once

#include <vector>

#include "base/vector.h"
#include "engine/core/object.h"

namespace Engine {

// A flat area of an object that a finger can hit. Also read as a plain shape, then mostly disabled. There is no
// physics.
class Collider : public Component {
public:
  Vector2 Offset;  // Of its centre, in the object's own units.

  virtual bool Contains(Vector3 worldPoint) const = 0;
  virtual Rect WorldBounds() const = 0;

  void Enabled() override;
  void Disabled() override;
};

class BoxCollider final : public Collider {
public:
  Vector2 Size = {1, 1};
  bool Contains(Vector3 worldPoint) const override;
  Rect WorldBounds() const override;
  FIELDS(Offset, Size)
};

class CircleCollider final : public Collider {
public:
  float Radius = 0.5f;  // Grows with the larger of the object's scales.
  bool Contains(Vector3 worldPoint) const override;
  Rect WorldBounds() const override;
  FIELDS(Offset, Radius)
};

// What a camera offers to find out what a finger points at. Cameras add themselves while they are on.
class Viewer {
public:
  virtual ~Viewer() = default;
  virtual bool Sees(int layer) const = 0;
  virtual float Depth() const = 0;  // A camera with more depth draws later and is asked first.
  virtual bool IsOnScreen() const = 0;
  // Where the finger's line of sight crosses the plane of this depth in the world.
  virtual Vector3 ToWorld(Vector2 pixel, float z) const = 0;
};

// Hands presses to what stands front-most under the finger and has a PointerDown. The release goes to the same one.
class Picker {
public:
  std::vector<Viewer*> Viewers;

  Ref<Object> ObjectAt(Vector2 pixel, bool onlyPressable = true) const;
  void RunFrame();

private:
  friend class Collider;
  struct Press {
    int finger;
    Ref<Object> object;
  };
  std::vector<Collider*> colliders;
  std::vector<Press> presses;
};

}  // namespace Engine
