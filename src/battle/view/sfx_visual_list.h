#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/component_class.h"
#include "figure/prototype.h"

namespace App::Vis {

// The extra effects that can be shown for a hit, by weapon. Part of Prefabs/Battle/Effects/SfxVisualList.
class SfxVisualList final : public Engine::Component {
public:
  struct WeaponTypeSfx {
    PrototypeDefs::WeaponType WeaponType = {};
    std::vector<std::string> SfxEffects;  // The names of effects, one of which is picked at random.
    FIELDS(WeaponType, SfxEffects)
  };
  std::vector<WeaponTypeSfx> Effects;
  FIELDS(Effects)

  std::string GetRandomEffect(std::string_view weaponType) const;  // Returns an empty string if there is none.
};

}  // namespace App::Vis
