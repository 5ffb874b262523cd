#pragma once

#include <memory>
#include <string>

#include "engine/draw/font.h"
#include "engine/draw/texture.h"

namespace Engine {

// Creates a placeholder for a missing image: a rounded square with the image's name.
std::unique_ptr<Sprite> MakePlaceholder(const std::string& path, Ref<const Font> font);

}  // namespace Engine
