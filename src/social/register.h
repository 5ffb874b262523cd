/*
 * Declares the function that registers the social components and sample windows.
 */
#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterSocial(Engine::World& world);

}  // namespace App
