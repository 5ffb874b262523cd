/*
 * Declares the function that adds the figure components to a world.
 */
#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterFigure(Engine::World& world);

}  // namespace App
