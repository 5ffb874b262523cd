#pragma once

#include "engine/core/component_class.h"

namespace App::Ts {

// All that scenarios can do and test, as "Ts.NetStartBattle".
void RegisterCommands(Engine::ComponentRegistry& classes);
void RegisterConditions(Engine::ComponentRegistry& classes);

}  // namespace App::Ts
