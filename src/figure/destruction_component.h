#pragma once

#include <climits>
#include <vector>

#include "figure/visual.h"

namespace App::Vis {

// Shows how a wall or ship breaks as it loses health. Each stage has an effect, which is played when the health falls
// to the stage's value. One hit plays at most one effect, even if it passes several stages. An effect is played again
// only if the health has risen above the value in the meantime.
class DestructionComponent final : public Core::BehaviourGod, public IValueChangeReactor {
public:
  struct DamageStage {
    int Value = 0;  // Health in percent.
    Ref<Engine::Object> Effect;
    FIELDS(Value, Effect)
  };
  std::vector<DamageStage> DamageStages;
  FIELDS(DamageStages)

  using BehaviourGod::Init;
  void Init(int health, Visual& visual, Ref<IEffectManager> effectManager) override;
  void ValueChanged(int health) override;

private:
  void PlayStage(const DamageStage& stage);
  int lastHealth = INT_MAX;
  Ref<Visual> visual;
};

}  // namespace App::Vis
