#pragma once

#include "engine/core/world.h"

namespace Lib::Res {

void RegisterResources(Engine::World& world);  // Registers the components in this folder.

}  // namespace Lib::Res
