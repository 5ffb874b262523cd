/*
 * Declares the function that registers the map's components with a world.
 */
#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterMap(Engine::World& world);

}  // namespace App
