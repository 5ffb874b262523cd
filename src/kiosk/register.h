#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterKiosk(Engine::World& world);
void StartKiosk(Engine::World& world);  // In place of the game.

}  // namespace App
