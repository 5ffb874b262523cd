/*
 * Declares the function that registers the arena's components and window samples.
 */
#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterArena(Engine::World& world);

}  // namespace App
