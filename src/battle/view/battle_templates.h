#pragma once

#include <string>

#include "figure/prototype.h"

// Looks up the prototypes and bodies of units, summoners and projectiles. IDs come from the server and from other
// players, so an ID may be unknown or its file corrupt. In that case, these functions return a placeholder, the default
// summoner or an arrow.
namespace App::Vis::BattleTemplates {

Ref<Prototype> Unit(const std::string& id);
Ref<Prototype> Character(const std::string& id);
Ref<Prototype> Projectile(const Prototype& shooter);
Ref<Engine::Object> Body(const Prototype& prototype, int stars);

}  // namespace App::Vis::BattleTemplates
