/*
 * Declares the function that registers the battle HUD's components.
 */
#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterBattleHud(Engine::World& world);

}  // namespace App
