#pragma once

#include <string_view>

#include "engine/draw/pixels.h"

namespace Engine {

bool IsJpeg(std::string_view file);

// As DecodePicture, but halved up to three times where it is wanted smaller, which is done much sooner.
Pixels DecodeJpeg(std::string_view file, std::string_view name, int halvings);

}  // namespace Engine
