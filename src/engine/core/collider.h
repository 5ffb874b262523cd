#pragma once

#include <vector>

#include "base/vector.h"
#include "engine/core/object.h"

namespace Engine {

// An object's touchable 2D area. Some colliders are disabled and only provide a shape for other code. There is no
// physics.
class Collider : public Component {
public:
  Vector2 Offset;  // The position of its centre, in the object's local coordinates.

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
  float Radius = 0.5f;  // Multiplied by the larger of the object's x and y scales.
  bool Contains(Vector3 worldPoint) const override;
  Rect WorldBounds() const override;
  FIELDS(Offset, Radius)
};

// Implemented by cameras, so that Picker can find out what they show at a point on the screen. Cameras add themselves
// to Picker::Viewers while they are enabled.
class Viewer {
public:
  virtual ~Viewer() = default;
  virtual bool IsLayerVisible(int layer) const = 0;
  virtual float Depth() const = 0;  // Cameras with greater depth draw later and are checked first.
  virtual bool IsOnScreen() const = 0;
  // Returns the world position that is visible at this pixel and has this z coordinate.
  virtual Vector3 ToWorld(Vector2 pixel, float z) const = 0;
};

// Dispatches touches to objects with colliders. Each touch goes to the frontmost object under the finger that has a
// PointerDown or PointerUp hook. The same object is notified of the release.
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
