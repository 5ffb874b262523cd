#pragma once

#include <string>
#include <vector>

#include "engine/core/world.h"

// Returns a line for each problem that players would see as an empty frame, as a wrong image or not at all: cards and
// summoners without a body, a portrait or a name in their intro, perks that do nothing, clothes that nobody can wear,
// chests, leagues and quests without an icon, languages without a flag, missions without a position on the map, and
// news, events and packs without images.
std::vector<std::string> CheckContent(Engine::World& world);
