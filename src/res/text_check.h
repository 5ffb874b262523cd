#pragma once

#include <string>
#include <vector>

#include "engine/core/world.h"

namespace Lib::Res {

// Finds texts that players would see as a gap or in the wrong language, for example keys in templates and scenes that
// have no text, and texts that are missing in one of the languages in content/texts. Missing texts aren't reported for
// languages that have less than half of all texts.
std::vector<std::string> CheckTexts(const Engine::Assets& assets);

// Finds labels and images in templates, widgets and scenes whose style doesn't exist.
std::vector<std::string> CheckStyles(Engine::World& world);

}  // namespace Lib::Res
