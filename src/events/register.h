/*
 * Declares the function that registers the live event components and window samples.
 */
#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterEvents(Engine::World& world);

}  // namespace App
