/*
 * Declares the function that makes the reward components known to a world.
 */
#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterRewards(Engine::World& world);

}  // namespace App
