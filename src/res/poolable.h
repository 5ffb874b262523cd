#pragma once

#include "framework/behaviour_god.h"

namespace Lib::Res {

// Base class for components of frequently created objects, such as screens, list items, cards and unit views. If the
// object belongs to a pool, it is reused instead of destroyed.
class PoolableGameObject : public Core::BehaviourGod {
public:
  // Returns the object to its pool, or destroys it if it has none. Repeated calls are harmless.
  virtual void Destroy();
  // Called when the object is returned to its pool. Overrides have to clear everything visible and remove all event
  // handlers.
  virtual void Reset() {}

  bool UsingPoolSystem = false;            // True if the object belongs to a pool.
  Ref<Engine::Object> ContainerTransform;  // The object's parent while it is free. Null means the root of the scene.

  bool FreeInPool() const { return freeInPool; }
  // If `isFree` is true, hides the object and makes it a child of its container. Otherwise, moves it to the root of the
  // scene and shows it. Its world position stays the same.
  virtual void SetFreeInPool(bool isFree);

private:
  bool freeInPool = false;
};

}  // namespace Lib::Res
