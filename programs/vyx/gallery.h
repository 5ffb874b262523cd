#pragma once

#include "engine/core/world.h"

// The parts of the gallery's scenes that make the UI framework run without the game around it: buttons that open
// windows, load scenes or keep the screen busy.
void RegisterGallery(Engine::World& world);
void RegisterGalleryLists(Engine::ComponentClasses& classes);
void RegisterGalleryFight(Engine::ComponentClasses& classes);
