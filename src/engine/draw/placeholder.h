#pragma once

#include <memory>
#include <string>

#include "engine/draw/font.h"
#include "engine/draw/texture.h"

namespace Engine {

// A card with the name of a picture that isn't there.
std::unique_ptr<Sprite> MakePlaceholder(const std::string& path, Ref<const Font> font);

}  // namespace Engine
