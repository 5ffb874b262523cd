#pragma once

#include "battle/effects/base_effect.h"
#include "engine/draw/world_text.h"

namespace App::Vis {

// Something to pick up from the battlefield: touched it bursts, a number comes out, and a little later it is gone.
class CollectEffect final : public EffectComponent {
public:
  RequiredRef<Engine::SpriteRenderer> CollectibleSprite;
  RequiredRef<Engine::Object> Burst;  // Seen from the touch on.
  Ref<Engine::WorldText> Text;        // In it; there may be none.
  FIELDS(CollectibleSprite, Burst, Text)

  void Run(BaseEffect& effect) override;
  void PointerDown() override;
};

}  // namespace App::Vis
