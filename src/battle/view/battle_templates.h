#pragma once

#include <string>

#include "figure/prototype.h"

// The kinds that battles know, by their ids. Those come from the server and from other players, so each leads
// somewhere: an unknown one to the placeholder, or to the usual summoner. So does one whose files are damaged.
namespace App::Vis::BattleTemplates {

Ref<Prototype> Unit(const std::string& id);
Ref<Prototype> Character(const std::string& id);
Ref<Prototype> Projectile(const Prototype& shooter);  // Else an arrow.
Ref<Engine::Object> Body(const Prototype& kind, int stars);

}  // namespace App::Vis::BattleTemplates
