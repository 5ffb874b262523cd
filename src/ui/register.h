#pragma once

#include "engine/core/world.h"

namespace Lib::Ui {

// Registers most components in this folder. Its "Button", "Label" and "WorldText" replace the engine's components of
// the same name.
void RegisterUi(Engine::World& world);

}  // namespace Lib::Ui
