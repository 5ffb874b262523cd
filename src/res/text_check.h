#pragma once

#include <string>
#include <vector>

#include "engine/core/world.h"

namespace Lib::Res {

// Finds texts that players would see as a gap or in the wrong language: keys without a text, for example in templates
// and scenes, and texts that are missing in one of the languages in content/texts. Ignores missing texts in languages
// that have less than half of all texts.
std::vector<std::string> CheckTexts(const Engine::Assets& assets);

// Finds labels and images in templates, widgets and scenes whose style doesn't exist.
std::vector<std::string> CheckStyles(Engine::World& world);

}  // namespace Lib::Res
