#pragma once

#include <string>

#include "figure/prototype.h"

// The kinds that battles know, by their ids. Those come from the server and from other players, so each leads somewhere:
// an unknown one to the placeholder, or to the usual summoner.
namespace App::Vis::BattleTemplates {

Ref<Prototype> Unit(const std::string& id);
Ref<Prototype> Character(const std::string& id);

}  // namespace App::Vis::BattleTemplates
