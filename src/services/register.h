/*
 * Declares the function that adds the service classes to a world.
 */
#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterServices(Engine::World& world);

}  // namespace App
