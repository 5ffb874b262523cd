#pragma once

#include <string>
#include <vector>

#include "engine/core/world.h"

// What players would see as an empty frame or as somebody in place of somebody else, a line for each: cards and
// summoners without a body or a face, talents and quests without a sign, languages without a flag, missions without a
// place on the map, and news, events and packs without a picture to download.
std::vector<std::string> CheckPictures(Engine::World& world);
