#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterTools(Engine::World& world);

// With --tools: what people test, watch and tune the running game with. Call it once the first scene is there.
void StartTools(Engine::World& world);

}  // namespace App
