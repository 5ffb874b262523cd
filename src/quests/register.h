/*
 * Declares the function that adds the quest classes to a world.
 */
#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterQuests(Engine::World& world);

}  // namespace App
