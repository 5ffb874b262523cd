#pragma once

#include "engine/core/world.h"

// The parts of the gallery's scenes that make the UI framework run without the game around it: buttons that open
// windows, load scenes or keep the screen busy.
void RegisterGallery(Engine::World& world);
void RegisterGalleryLists(Engine::ComponentClasses& classes);
void RegisterGalleryCast(Engine::ComponentClasses& classes);
void RegisterGalleryFight(Engine::ComponentClasses& classes);
void RegisterGalleryPlaces(Engine::ComponentClasses& classes);
void RegisterGalleryEffects(Engine::ComponentClasses& classes);
void RegisterGalleryParts(Engine::ComponentClasses& classes);
void RegisterGalleryKit(Engine::ComponentClasses& classes);

// For scripts, in the scene Gallery/Effects: "effect Meteor place" begins it there, on a "unit" or between "two".
std::string FilmEffect(const std::vector<std::string>& words);
