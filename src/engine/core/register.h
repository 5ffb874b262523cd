#pragma once

#include "engine/core/component_class.h"

namespace Engine {

void RegisterCore(ComponentClasses& classes);

}  // namespace Engine
