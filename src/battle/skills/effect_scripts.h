#pragma once

#include <set>

#include "battle/sim/battle_logic.h"
#include "battle/sim/processors/effect_progress.h"

// The scripts for the spells, zones and storms in a battle. Each script handles all effects of its type, so the state
// of each effect is stored in the effect itself.
namespace App::Battle::Processors::EffectLogic {

// The parameters of the effect that follows a digging unit. The effect can damage, push and slow the enemies above the
// unit, but each enemy only once.
struct EffectBarrelParams : EffectExtras {
  int Source = -1;
  float KnockbackRange = 0;
  int SlowDuration = 0;
  bool IgnoreCharacter = false;
  bool Started = false;
  std::set<int> AffectedUnits;
};

// Applies a status to all opponents at once. Not used by any spell.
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
