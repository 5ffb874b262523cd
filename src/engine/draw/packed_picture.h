#pragma once

#include <cstddef>
#include <memory>
#include <string>

#include "engine/draw/pixels.h"

namespace Engine {

// A picture as the build has packed it into a file with others: in strips, each by itself, one behind the other.
struct PackedPicture {
  std::shared_ptr<const std::string> File;
  size_t Offset = 0, Size = 0;

  void Read(int strip, Pixels& into, const std::string& name) const;  // `into` has the strip's size.
};

}  // namespace Engine
