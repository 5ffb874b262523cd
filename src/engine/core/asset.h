#pragma once

#include <string>

#include "base/ref.h"

namespace Engine {

// Base class of sprites, textures, animations, fonts and other content that components refer to. Assets from the game's
// files are shared, and the Assets class keeps them in memory until the program ends. Other assets are created by code,
// for example from a download.
class Asset : public Tracked {
public:
  virtual ~Asset() = default;
  std::string Path;  // Relative to the resource root, without extension. An arbitrary name for assets created by code.
};

}  // namespace Engine
