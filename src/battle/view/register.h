/*
 * Declares the function that registers the battle view's components with a world.
 */
#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterBattleView(Engine::World& world);

}  // namespace App
