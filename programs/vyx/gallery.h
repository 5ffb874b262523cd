#pragma once

#include "engine/core/world.h"

// Registers the components of the gallery's scenes, such as buttons that open windows, load scenes or block the screen.
// These scenes use the game's UI without starting the game.
void RegisterGallery(Engine::World& world);
void RegisterGalleryLists(Engine::ComponentRegistry& classes);
void RegisterGalleryCast(Engine::ComponentRegistry& classes);
void RegisterGalleryFight(Engine::ComponentRegistry& classes);
void RegisterGalleryPlaces(Engine::ComponentRegistry& classes);
void RegisterGalleryEffects(Engine::ComponentRegistry& classes);
void RegisterGalleryParts(Engine::ComponentRegistry& classes);
void RegisterGalleryKit(Engine::ComponentRegistry& classes);

// The script command "effect", which shows a close-up of an effect in the scene Gallery/Effects. For example,
// "effect Meteor place" shows it on the ground, "effect Meteor unit" on a unit, "effect Meteor two" between two units.
std::string ShowEffectCloseUp(const std::vector<std::string>& arguments);
