#pragma once

#include "engine/core/world.h"

namespace Lib::Ui {

// Also replaces the engine's "Button", "Label" and "WorldText" in templates by classes of this folder.
void RegisterUi(Engine::World& world);

}  // namespace Lib::Ui
