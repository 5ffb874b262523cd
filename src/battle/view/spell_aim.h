#pragma once

#include "battle/sim/component_lookup.h"

// Bodies aren't always drawn at their position in the simulation. These functions convert between the two, so that
// spells hit the units that they seem to hit. All positions are as the user sees them: mirrored if FlippedSides is
// true.
namespace App::Vis {

// Returns where the simulation should cast a spell, so that it hits the units that the user sees within its range.
// `card` is the entity of the spell's button.
float AimSpell(const Battle::ComponentLookup& lookup, int card, float fingerX);

// Returns where to show a spell that was cast at `position` but not aimed on this device: near the bodies of the units
// that it hits.
float FindVisiblePosition(const Battle::ComponentLookup& lookup, const Battle::EffectStats& spell,
                          Battle::CombatSide caster, float position);

}  // namespace App::Vis
