#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/component_class.h"
#include "figure/prototype.h"

namespace App::Vis {

// What a good blow can show, by the weapon: Prefabs/Battle/Effects/SfxVisualList.
class SfxVisualList final : public Engine::Component {
public:
  struct WeaponTypeSfx {
    PrototypeDefs::WeaponType WeaponType = {};
    std::vector<std::string> SfxEffects;  // Names of status effects.
    FIELDS(WeaponType, SfxEffects)
  };
  std::vector<WeaponTypeSfx> Effects;
  FIELDS(Effects)

  std::string GetRandomEffect(std::string_view weaponType) const;  // Empty for none.
};

}  // namespace App::Vis
