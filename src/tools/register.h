#pragma once

#include <string>
#include <vector>

#include "engine/core/world.h"
#include "engine/host/script.h"

namespace App {

void RegisterTools(Engine::World& world);

// Starts the developer tools for testing, monitoring and tuning the running game (option --tools). Call this when the
// first scene has been loaded. Also adds script commands:
//
//   capture FOLDER   saves each frame as an image until "capture stop"
//   texts fill       determines how many characters fit into each active label
//   texts names      shows or hides the names of these labels
//   texts revert     restores their original text
//   texts FILE.json  saves the results of "texts fill"
//   load             loads the next unit from a list
void StartTools(Engine::World& world, Engine::Script& script);

// Registers the components for test scenarios.
void RegisterScenarios(Engine::World& world);
void StartCheats(Engine::World& world);  // Enables cheat codes, which are entered by tapping the corners of the screen.

// Script command: "scenario FILE..." plays test scenarios, "scenario" reports their progress.
std::string RunScenarios(const std::vector<std::string>& files);
// Script command: calls a function of CheatEngine, for example "cheat Restart" or "cheat KillAllTeamUnits 1". The first
// call also enables the cheat codes.
std::string Cheat(const std::vector<std::string>& arguments);

}  // namespace App
