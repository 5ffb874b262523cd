#pragma once

#include <set>

#include "battle/sim/battle_logic.h"
#include "battle/sim/processors/effect_progress.h"

// How the spells, zones and storms of a battle go, from their start to their end. One script serves all effects of its
// type, so what changes stands in the effect itself.
namespace App::Battle::Processors::EffectLogic {

// What a digging unit leaves behind it: whoever it passes under is hurt, pushed and slowed, once.
struct EffectBarrelParams : EffectExtras {
  int Source = -1;
  float KnockbackRange = 0;
  int SlowDuration = 0;
  bool IgnoreCharacter = false;
  bool Started = false;
  std::set<int> AffectedUnits;
};

void AddScripts(BattleLogic& battle, EffectProgressProcessor& effects);

}  // namespace App::Battle::Processors::EffectLogic
