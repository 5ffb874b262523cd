#pragma once

#include <climits>
#include <vector>

#include "figure/visual.h"

namespace App::Vis {

// Shows how a wall or ship breaks as it loses health. Each stage has an effect, which is played when health drops to
// the stage's value. A single hit triggers at most one effect, even if it passes several stages. An effect is only
// played again if health has risen above the stage's value in the meantime.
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
