#pragma once

#include "engine/core/world.h"
#include "engine/host/script.h"

namespace App {

void RegisterTools(Engine::World& world);

// With --tools: what people test, watch and tune the running game with. Call it once the first scene is there. Scripts get
// these tools too: "capture FOLDER" films until "capture stop"; "texts fill" finds out how many letters fit into each
// label, "texts names" and "texts revert" go with it, and "texts FILE.json" saves the result.
void StartTools(Engine::World& world, Engine::Script& script);

}  // namespace App
