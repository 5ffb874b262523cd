/*
 * Declares the function that registers the battle effects with a world.
 */
#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterBattleEffects(Engine::World& world);

}  // namespace App
