/*
 * Declares the function that registers the inbox components with a world.
 */
#pragma once

#include "engine/core/world.h"

namespace App::Ui {

void RegisterInbox(Engine::World& world);

}  // namespace App::Ui
