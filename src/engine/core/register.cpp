#include "engine/core/register.h"

#include "engine/core/animator.h"
#include "engine/core/collider.h"

namespace Engine {

void RegisterCore(ComponentClasses& classes) {
  classes.Add<Animator>("Animator");
  classes.Add<ClipPlayer>("ClipPlayer");
  classes.Add<BoxCollider>("BoxCollider");
  classes.Add<CircleCollider>("CircleCollider");
}

}  // namespace Engine
