#pragma once

#include <string>
#include <vector>

#include "engine/core/world.h"

// Starts the game's services, and then a battle told by a file in place of the game.
void ShowBattle(Engine::World& world, const std::string& file);

// For scripts: "pause", "resume" and "speed 0.5" lead it; in any case it tells how the battle stands.
std::string LeadBattle(const std::vector<std::string>& words);
