#pragma once

#include "engine/core/world.h"

// The parts of the gallery's scenes that make the UI framework run without the game around it: buttons that open
// windows, load scenes or keep the screen busy.
void RegisterGallery(Engine::World& world);
void RegisterGalleryLists(Engine::ComponentRegistry& classes);
void RegisterGalleryCast(Engine::ComponentRegistry& classes);
void RegisterGalleryFight(Engine::ComponentRegistry& classes);
void RegisterGalleryPlaces(Engine::ComponentRegistry& classes);
void RegisterGalleryEffects(Engine::ComponentRegistry& classes);
void RegisterGalleryParts(Engine::ComponentRegistry& classes);
void RegisterGalleryKit(Engine::ComponentRegistry& classes);

// For scripts, in the scene Gallery/Effects: "effect Meteor place" begins it there, on a "unit" or between "two".
std::string ShowEffectCloseUp(const std::vector<std::string>& words);
