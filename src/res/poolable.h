#pragma once

#include "framework/behaviour_god.h"

namespace Lib::Res {

// The base of whatever is made again and again: screens, list items, cards, unit views, effects. Its object can live in
// a pool, where it waits for its next use instead of being destroyed.
class PoolableGameObject : public Core::BehaviourGod {
public:
  // Hands the object back to its pool; one that belongs to none is destroyed. Twice is harmless.
  virtual void Destroy();
  virtual void Reset() {}  // On the way back to the pool: forget all that was shown and heard.

  bool UsingPoolSystem = false;            // A pool owns it.
  Ref<Engine::Object> ContainerTransform;  // Where it waits; none is the top of the scene.

  bool FreeInPool() const { return freeInPool; }
  virtual void SetFreeInPool(bool isFree);  // Hidden and parked, or shown at the top of the scene. It keeps its place.

private:
  bool freeInPool = false;
};

}  // namespace Lib::Res
