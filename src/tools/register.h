#pragma once

#include <string>
#include <vector>

#include "engine/core/world.h"
#include "engine/host/script.h"

namespace App {

void RegisterTools(Engine::World& world);

// Starts the tools with which developers test, watch and tune the running game (option --tools). Call it when the first
// scene has been loaded.
//
// Also adds commands for scripts: "capture FOLDER" saves each frame as an image until "capture stop". "texts fill"
// finds out how many characters fit into each active label, "texts names" shows the labels' names, "texts revert"
// restores their texts, and "texts FILE.json" saves the result. Each "load" loads another unit.
void StartTools(Engine::World& world, Engine::Script& script);

// Registers the components that test scenarios consist of.
void RegisterScenarios(Engine::World& world);
void StartCheats(Engine::World& world);  // Enables cheat codes, which are entered by tapping the screen's corners.

// For scripts: "scenario FILE..." plays test scenarios, "scenario" reports their progress.
std::string RunScenarios(const std::vector<std::string>& files);
// For scripts: calls a function of CheatEngine, such as "cheat Restart" or "cheat KillAllTeamUnits 1". The first call
// also enables the codes in the corners of the screen.
std::string Cheat(const std::vector<std::string>& arguments);

}  // namespace App
