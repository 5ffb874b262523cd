#pragma once

#include <string_view>

#include "engine/draw/pixels.h"

namespace Engine {

bool IsJpeg(std::string_view file);

// Like DecodeImage, but halves the size of the image `halvings` times (at most 3), which makes decoding much faster.
Pixels DecodeJpeg(std::string_view file, std::string_view name, int halvings);

}  // namespace Engine
