#pragma once

#include "battle/sim/component_lookup.h"

// Bodies aren't always drawn at their position in the simulation, and most spells act after a delay. These functions
// make sure that spells hit the units that they seem to hit. All positions are as the user sees them: mirrored if
// FlippedSides is true.
namespace App::Vis {

struct SpellPosition {
  float Logic = 0;    // Where the simulation should cast the spell.
  float Visible = 0;  // Where the user should see it strike.
};

// Returns where a spell has to strike to hit the units that are under the finger now. `card` is the button of the
// spell. If there are no units, or if they don't move, the spell is shown under the finger.
SpellPosition AimSpell(const Battle::ComponentLookup& lookup, int card, float fingerX);

// Returns where to show a spell that was cast at `position` but not aimed on this device: near the bodies of the units
// that it hits.
float FindVisiblePosition(const Battle::ComponentLookup& lookup, const Battle::EffectStats& spell,
                          Battle::CombatSide caster, float position);

}  // namespace App::Vis
