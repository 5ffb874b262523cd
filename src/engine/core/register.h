/*
 * Declares the function that registers the core component classes.
 */
#pragma once

#include "engine/core/component_class.h"

namespace Engine {

void RegisterCore(ComponentRegistry& classes);

}  // namespace Engine
