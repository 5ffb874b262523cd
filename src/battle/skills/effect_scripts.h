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

// Puts a status on all opponents at once, for as long as it lasts. No spell does this.
class StatusHex : public IEffectLogic {
public:
  StatusHex(ComponentLookup& lookup, UnitStatuses status, int duration, float power)
      : lookup(lookup), status(status), duration(duration), power(power) {}
  void Update(const RunContext& context, int entity) override;
  bool IsFinished(const RunContext&, int entity) override { return lookup.EffectProgress[entity].Progress == 2; }

private:
  ComponentLookup& lookup;
  const UnitStatuses status;
  const int duration;
  const float power;
};

void AddScripts(BattleLogic& battle, EffectProgressProcessor& effects);

}  // namespace App::Battle::Processors::EffectLogic
