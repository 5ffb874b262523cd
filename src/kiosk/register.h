#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterKiosk(Engine::World& world);
void StartKiosk(Engine::World& world);  // Starts the mode for two players on one screen, instead of the normal game.

}  // namespace App
