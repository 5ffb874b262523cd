/*
 * Declares the function that registers the friends windows' classes.
 */
#pragma once

#include "engine/core/world.h"

namespace App {

void RegisterFriends(Engine::World& world);

}  // namespace App
