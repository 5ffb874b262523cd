#include "tools/register.h"

#include "engine/core/world.h"
#include "tools/cheat_engine.h"
#include "tools/test_scenario.h"

namespace App {

void RegisterTools(Engine::World& world) {
  RegisterScenarios(world);
  world.Classes.Add<CheatEngine>("CheatEngine");
}

void StartTools(Engine::World& world) { StartCheats(world); }

}  // namespace App
