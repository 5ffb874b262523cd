#include "battle/effects/collect_effect.h"

#include "battle/effects/effect_manager.h"
#include "engine/core/coroutine.h"
#include "engine/core/random.h"

namespace App::Vis {

void CollectEffect::Run(BaseEffect&) {
  CollectibleSprite->SetEnabled(true);
  Burst->SetActive(false);
}

void CollectEffect::PointerDown() {
  constexpr float burstTime = 2;
  CollectibleSprite->SetEnabled(false);
  Burst->SetActive(true);
  // The number is random, because nothing counts what the player collects.
  if (Text) Text->Value = std::to_string(100 + Engine::Random.Int(100));
  Ref<BaseEffect> effect = Get<BaseEffect>();
  Engine::CancelCalls(*this);  // Cancels the call scheduled by an earlier touch.
  Engine::CallLater(this, burstTime, [effect, useCount = effect->UseCount()] {
    // By now, the effect may have ended and been reused for something else.
    if (effect->UseCount() == useCount) effect->Finish();
  });
}

}  // namespace App::Vis
