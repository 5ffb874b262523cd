#pragma once

#include "engine/core/world.h"

namespace Lib::Ui {

// Registers the components of this folder. In templates, "Button", "Label" and "WorldText" then stand for classes of
// this folder instead of the engine's.
void RegisterUi(Engine::World& world);

}  // namespace Lib::Ui
