/*
 * Declares the function that adds the card classes to a world.
 */
#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterCards(Engine::World& world);

}  // namespace App
