#pragma once

#include <string>

#include "figure/prototype.h"

// Finds the prototypes and bodies of units, summoners and projectiles. IDs come from the server and from other players,
// so these functions always return something: if an ID is unknown or its files are damaged, a placeholder, the usual
// summoner or an arrow.
namespace App::Vis::BattleTemplates {

Ref<Prototype> Unit(const std::string& id);
Ref<Prototype> Character(const std::string& id);
Ref<Prototype> Projectile(const Prototype& shooter);
Ref<Engine::Object> Body(const Prototype& prototype, int stars);

}  // namespace App::Vis::BattleTemplates
