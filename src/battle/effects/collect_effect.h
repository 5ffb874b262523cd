#pragma once

#include "battle/effects/base_effect.h"
#include "engine/draw/world_text.h"

namespace App::Vis {

// An object on the battlefield that the player can collect. When touched, it bursts, shows a number and disappears.
// Currently unused.
class CollectEffect final : public EffectComponent {
public:
  RequiredRef<Engine::SpriteRenderer> CollectibleSprite;
  RequiredRef<Engine::Object> Burst;  // Visible after the touch.
  Ref<Engine::WorldText> Text;        // Shows the number. Optional.
  FIELDS(CollectibleSprite, Burst, Text)

  void Run(BaseEffect& effect) override;
  void PointerDown() override;
};

}  // namespace App::Vis
