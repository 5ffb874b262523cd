/*
 * Resolves a side to its summoner and turns entity IDs into readable text for logs.
 */
#include "battle/sim/component_lookup.h"

#include <fmt/format.h>

#include "battle/sim/battle_logic.h"

namespace App::Battle {

int ComponentLookup::GetPlayer(CombatSide side) const {
  return side == CombatSide::Player ? Logic->PlayerId : Logic->EnemyId;
}

std::string ComponentLookup::GetDescOfEntity(int entity) const {
  if (entity == -1) return "None";
  // Projectiles have Stats too, so this test must come before the one for units.
  if (IsProjectile(entity)) return fmt::format("projectile {}({})", Stats[entity]->Id, entity);
  if (Stats.Has(entity)) return fmt::format("unit {}({})", Stats[entity]->Id, entity);
  if (IsCharacter(entity)) return fmt::format("character {}({})", Character[entity]->Id, entity);
  return fmt::format("Unknown entity {}", entity);
}

}  // namespace App::Battle
