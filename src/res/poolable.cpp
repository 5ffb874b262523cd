#include "res/poolable.h"

namespace Lib::Res {

void PoolableGameObject::Destroy() {
  if (!UsingPoolSystem) return Owner()->Destroy();
  if (freeInPool) return;
  Reset();
  SetFreeInPool(true);
}

void PoolableGameObject::SetFreeInPool(bool isFree) {
  freeInPool = isFree;
  // Move the object only while it is inactive, so that its components never run inside the container.
  Engine::Object& object = *Owner();
  if (isFree) object.SetActive(false);
  object.SetParent(isFree ? ContainerTransform.Get() : nullptr);
  if (!isFree) object.SetActive(true);
}

}  // namespace Lib::Res
