#pragma once

#include <string>

#include "base/ref.h"

namespace Engine {

// Something from a file that many share: a sprite, a clip, a font, a curve. Held by whoever loaded it first until
// the program ends; nobody changes it.
class Asset : public Tracked {
public:
  virtual ~Asset() = default;
  std::string Path;  // Under the resource root, without extension.
};

}  // namespace Engine
