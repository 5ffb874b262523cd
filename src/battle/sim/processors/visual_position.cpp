/*
 * Writes each entity's simulated position to its visual, changing the sign only there, so that the
 * simulated position stays unmirrored.
 */
#include "battle/sim/processors/visual_position.h"

#include "battle/sim/battle_logic.h"

namespace App::Battle::Processors {

void VisualPositionProcessor::Run(const RunContext&, const EntitySet& selected) {
  float mirror = Lookup.Logic->FlippedSides ? -1.0F : 1.0F;
  for (int entity : selected) Lookup.Visual[entity]->Position = Lookup.Position[entity] * mirror;
}

}  // namespace App::Battle::Processors
