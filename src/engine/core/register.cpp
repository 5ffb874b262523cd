#include "engine/core/register.h"

#include "engine/core/collider.h"

namespace Engine {

void RegisterCore(ComponentClasses& classes) {
  classes.Add<BoxCollider>("BoxCollider");
  classes.Add<CircleCollider>("CircleCollider");
}

}  // namespace Engine
