/*
 * Adds the core component classes to the registry that the caller passes.
 */
#include "engine/core/register.h"

#include "engine/core/animator.h"
#include "engine/core/collider.h"

namespace Engine {

void RegisterCore(ComponentRegistry& classes) { classes.Add<Animator, ClipPlayer, BoxCollider, CircleCollider>(); }

}  // namespace Engine
