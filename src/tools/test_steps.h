#pragma once

#include "engine/core/component_class.h"

namespace App::Ts {

// Register all scenario commands and conditions, with names such as "Ts.NetStartBattle".
void RegisterCommands(Engine::ComponentRegistry& classes);
void RegisterConditions(Engine::ComponentRegistry& classes);

}  // namespace App::Ts
