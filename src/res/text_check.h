#pragma once

#include <string>
#include <vector>

#include "engine/core/world.h"

namespace Lib::Res {

// Finds missing texts, which players would see as gaps or in the wrong language: undefined text keys, for example in
// templates and scenes, and missing translations in content/texts. Ignores missing translations in languages that have
// less than half of all texts.
std::vector<std::string> CheckTexts(const Engine::Assets& assets);

// Finds labels and images with unknown styles in templates, widgets and scenes.
std::vector<std::string> CheckStyles(Engine::World& world);

}  // namespace Lib::Res
