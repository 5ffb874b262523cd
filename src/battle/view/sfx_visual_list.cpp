/*
 * Picks a random effect from the first entry that matches the weapon type's name and has any
 * effects.
 */
#include "battle/view/sfx_visual_list.h"

#include "engine/core/random.h"

namespace App::Vis {

std::string SfxVisualList::GetRandomEffect(std::string_view weaponType) const {
  for (const WeaponTypeSfx& weapon : Effects) {
    if (NameOf(weapon.WeaponType) != weaponType || weapon.SfxEffects.empty()) continue;
    return Engine::Random.Pick(weapon.SfxEffects);
  }
  return "";
}

}  // namespace App::Vis
