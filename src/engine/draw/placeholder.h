#pragma once

#include <memory>
#include <string>

#include "engine/draw/font.h"
#include "engine/draw/texture.h"

namespace Engine {

// Creates a card with the name of a missing image.
std::unique_ptr<Sprite> MakePlaceholder(const std::string& path, Ref<const Font> font);

}  // namespace Engine
