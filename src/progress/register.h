/*
 * Declares a registration function that takes the engine's world by reference.
 */
#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterProgress(Engine::World& world);

}  // namespace App
