/*
 * Declares the function that registers the menu's classes and window samples.
 */
#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterMenu(Engine::World& world);

}  // namespace App
