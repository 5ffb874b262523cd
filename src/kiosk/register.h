#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterKiosk(Engine::World& world);
void StartKiosk(Engine::World& world);  // Starts the kiosk instead of the game.

}  // namespace App
