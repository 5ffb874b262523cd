#pragma once

#include <string>
#include <vector>

#include "engine/core/world.h"

// Starts a battle from a scenario file instead of the whole game. Also starts the game's services.
void ShowBattle(Engine::World& world, const std::string& file);

// For scripts: "pause", "resume", "speed 0.5" and "autoplay" control the battle, and "win" kills the opponent.
// Returns the battle's state.
std::string ControlBattle(const std::vector<std::string>& arguments);

// For scripts: opens the window that is shown before a battle. The argument is a mission ID, or "arena" for an arena
// opponent.
std::string OpenVersus(const std::vector<std::string>& arguments);

// For scripts: searches for an opponent for a real-time match. Two instances of the game on the same server can play
// against each other this way.
std::string FindMatch(const std::vector<std::string>& arguments);

// For scripts: shows a region of the map, even if it is locked. For example, "region 2 1" shows the first region of the
// second league.
std::string ShowRegion(const std::vector<std::string>& arguments);
