#pragma once

#include <string>
#include <vector>

#include "engine/core/world.h"
#include "engine/host/script.h"

namespace App {

void RegisterTools(Engine::World& world);

// With --tools: what people test, watch and tune the running game with. Call it once the first scene is there. Scripts
// get these tools too: "capture FOLDER" films until "capture stop"; "texts fill" finds out how many letters fit into
// each label, "texts names" and "texts revert" go with it, and "texts FILE.json" saves the result. "load" loads a unit,
// another one each time.
void StartTools(Engine::World& world, Engine::Script& script);

// The parts with which the game plays itself.
void RegisterScenarios(Engine::World& world);
void StartCheats(Engine::World& world);

// For scripts: "scenario FILE..." plays test scenarios, "scenario" tells how they stand.
std::string RunScenarios(const std::vector<std::string>& words);
// "cheat Restart", "cheat KillAllTeamUnits 1". From the first one on, taps into the corners count too.
std::string Cheat(const std::vector<std::string>& words);

}  // namespace App
