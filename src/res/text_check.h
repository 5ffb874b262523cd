#pragma once

#include <string>
#include <vector>

#include "engine/core/world.h"

namespace Lib::Res {

// What players would read as an empty place or in the wrong language: keys in templates and scenes without a text, and
// texts that one of the languages below content/texts lacks, unless it has less than half of them.
std::vector<std::string> CheckTexts(const Engine::Assets& assets);

// Labels and blocks of templates, widgets and scenes whose style there isn't.
std::vector<std::string> CheckStyles(Engine::World& world);

}  // namespace Lib::Res
