#pragma once

#include <string>

#include "base/ref.h"

namespace Engine {

// Shared, read-only content of a file, such as a sprite, an animation or a font. After the first use, Assets keeps it
// in memory until the program ends.
class Asset : public Tracked {
public:
  virtual ~Asset() = default;
  std::string Path;  // Relative to the resource root, without extension.
};

}  // namespace Engine
