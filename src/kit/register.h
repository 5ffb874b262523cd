/*
 * Declares the call that adds the kit's classes and window samples.
 */
#pragma once

#include "engine/core/world.h"

namespace App::Ui {

void RegisterKit(Engine::World& world);

}  // namespace App::Ui
