#pragma once

#include <cstddef>
#include <memory>
#include <string>

#include "engine/draw/pixels.h"

namespace Engine {

// An image in a file into which the build has packed many of them. It consists of strips that are compressed
// separately.
struct PackedImage {
  std::shared_ptr<const std::string> File;
  size_t Offset = 0, Size = 0;

  void Read(int strip, Pixels& into, const std::string& name) const;  // `into` must have the size of the strip.
};

}  // namespace Engine
