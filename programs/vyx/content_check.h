#pragma once

#include <string>
#include <vector>

#include "engine/core/world.h"

// Finds problems in the content that players would see as an empty frame, as a wrong image or not at all. For example
// cards without a portrait, perks that do nothing, clothes that nobody can wear, and missions without a position on the
// map. Returns a line for each of them.
std::vector<std::string> CheckContent(Engine::World& world);
