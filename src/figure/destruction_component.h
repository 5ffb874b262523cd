#pragma once

#include <climits>
#include <vector>

#include "figure/visual.h"

namespace App::Vis {

// What breaks off a wall or a ship while it loses its health. A blow shows at most one stage, even one that crosses
// several; a stage comes back only after the health went above it again.
class DestructionComponent final : public Core::BehaviourGod, public IValueChangeReactor {
public:
  struct DamageStage {
    int Value = 0;  // Percent of health.
    Ref<Engine::Object> Effect;
    FIELDS(Value, Effect)
  };
  std::vector<DamageStage> DamageStages;
  FIELDS(DamageStages)

  using BehaviourGod::Init;
  void Init(int value, Visual& visual, Ref<IEffectManager> effectManager) override;
  void ValueChanged(int value) override;

private:
  void PlayStage(const DamageStage& stage);
  int lastValue = INT_MAX;
  Ref<Visual> visual;
};

}  // namespace App::Vis
