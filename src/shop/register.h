/*
 * Declares the entry point that adds the shop to a world.
 */
#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterShop(Engine::World& world);

}  // namespace App
