#pragma once

#include <string>
#include <vector>

#include "engine/core/world.h"

// Starts the game's services, and then a battle told by a file in place of the game.
void ShowBattle(Engine::World& world, const std::string& file);

// For scripts: "pause", "resume", "speed 0.5" and "autoplay" lead it, and "win" strikes the
// opponent down. In any case it tells how the battle stands.
std::string ControlBattle(const std::vector<std::string>& words);

// For scripts: the versus window for a mission, as its pin on the map opens it; for somebody in the "arena", or who
// waits at a mission on the "map".
std::string OpenVersus(const std::vector<std::string>& words);

// For scripts: waits for an opponent in real time. Two programs find each other.
std::string FindMatch(const std::vector<std::string>& words);

// For scripts: "region 2 1" shows that league's first region on the map, whether it is open or not.
std::string ShowRegion(const std::vector<std::string>& words);
