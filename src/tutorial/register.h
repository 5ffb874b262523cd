/*
 * Declares the setup function for the narrator classes and window samples.
 */
#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterTutorial(Engine::World& world);

}  // namespace App
