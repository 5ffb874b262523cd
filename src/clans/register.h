/*
 * Declares the function that registers the clan components and sample windows.
 */
#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterClans(Engine::World& world);

}  // namespace App
