/*
 * Declares the one function through which a world reaches this module.
 */
#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterMotion(Engine::World& world);

}  // namespace App
