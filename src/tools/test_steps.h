#pragma once

#include "engine/core/component_class.h"

namespace App::Ts {

// All that scenarios can do and test, as "Ts.NetStartBattle".
void RegisterCommands(Engine::ComponentClasses& classes);
void RegisterConditions(Engine::ComponentClasses& classes);

}  // namespace App::Ts
