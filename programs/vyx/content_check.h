#pragma once

#include <string>
#include <vector>

#include "engine/core/world.h"

// What players would see as an empty frame, as something else in its place or not at all, a line for each: cards and
// summoners without a body or a face, or without a name as they enter, talents that do nothing, clothes that nobody can
// wear, chests, leagues and quests without a sign, languages without a flag, missions without a place on the map, and
// news, events and packs without their pictures.
std::vector<std::string> CheckContent(Engine::World& world);
