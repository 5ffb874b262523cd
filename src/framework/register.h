/*
 * Declares the call that adds the framework's classes to a world.
 */
#pragma once

#include "engine/core/world.h"

namespace Kelvar {

void RegisterFramework(Engine::World& world);

}  // namespace Kelvar
