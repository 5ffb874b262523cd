/*
 * Declares the function that registers the shared UI classes and window samples.
 */
#pragma once

#include "engine/core/world.h"

namespace App::Ui {

void RegisterUiCommon(Engine::World& world);

}  // namespace App::Ui
