#pragma once

#include <cstddef>
#include <memory>
#include <string>

#include "engine/draw/pixels.h"

namespace Engine {

// An image that the build packed into a file together with many others. It consists of separately compressed strips.
struct PackedImage {
  std::shared_ptr<const std::string> File;
  size_t Offset = 0, Size = 0;

  // Decompresses one strip. `pixels` must already be the size of the strip. `name` is used in error messages.
  void Read(int stripIndex, Pixels& pixels, const std::string& name) const;
};

}  // namespace Engine
