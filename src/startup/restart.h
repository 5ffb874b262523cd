#pragma once

#include "engine/core/object.h"

namespace App {

// The first object in the "Restart" scene. Destroys the old root and everything that belongs to it. Then the scene
// creates its own root, and the game starts again.
class Restart final : public Engine::Component {
public:
  void Created() override;
};

}  // namespace App
