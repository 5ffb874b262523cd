#pragma once

#include "engine/core/object.h"

namespace App {

// The first object of the scene "Restart". It clears away the old root with all that belongs to it; after that the
// scene's own root is created, and the game starts anew.
class Restart final : public Engine::Component {
public:
  void Created() override;
};

}  // namespace App
