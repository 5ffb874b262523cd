/*
 * Declares the call that registers the battle screens with a world.
 */
#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterBattleScreens(Engine::World& world);

}  // namespace App
