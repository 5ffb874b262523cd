/*
 * Declares the function that registers the player's component classes with a world.
 */
#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterPlayer(Engine::World& world);

}  // namespace App
