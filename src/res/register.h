#pragma once

#include "engine/core/world.h"

namespace Lib::Res {

void RegisterResources(Engine::World& world);  // The components of this folder.

}  // namespace Lib::Res
