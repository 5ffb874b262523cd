#pragma once

#include <string>
#include <vector>

#include "engine/core/world.h"

// Finds problems in the content that players would notice only as an empty frame or a wrong image, or not at all: for
// example, cards without a portrait, perks that do nothing, clothes that nobody can wear, and missions without a
// position on the map. Returns a line for each problem.
std::vector<std::string> CheckContent(Engine::World& world);
