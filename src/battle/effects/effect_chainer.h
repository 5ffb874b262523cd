#pragma once

#include "battle/effects/base_effect.h"
#include "engine/core/collider.h"

namespace App::Vis {

// Starts other effects, each at its own time and position. Ends as soon as all started effects are over, even if later
// ones haven't started yet. Cancelling it also ends the running effects. With KeepEffectsIndependent, it ends once the
// last effect has started, and the effects continue without it. Currently unused.
class EffectChainer final : public EffectComponent {
public:
  struct SubEffect {
    float Time = 0;
    RequiredRef<Engine::Object> Prefab;
    float Scale = 1;
    Ref<Engine::Object> Transform;   // Defines the position. If null, this effect's position is used.
    bool InsideTransform = false;    // The effect follows the Transform.
    Ref<Engine::Collider> Collider;  // If set, the position is random within this area. Ignored with InsideTransform.
    Color Tint;
    FIELDS(Time, Prefab, Scale, Transform, InsideTransform, Collider, Named("Color", Tint))
  };
  std::vector<SubEffect> Effects;
  bool KeepEffectsIndependent = false;
  FIELDS(Effects, KeepEffectsIndependent)

  void Run(BaseEffect& effect) override;
  void Update(BaseEffect& effect, float elapsed) override;
  void Finish(BaseEffect& effect) override;

private:
  void StartSubEffect(BaseEffect& effect, const SubEffect& entry);
  Vector3 FindPosition(const SubEffect& entry) const;

  struct StartedEffect {
    Ref<BaseEffect> Effect;
    int UseCount;
    bool IsRunning() const { return Effect && Effect->UseCount() == UseCount && Effect->IsRunning(); }
  };
  std::vector<bool> wasStarted;
  std::vector<StartedEffect> startedEffects;
};

}  // namespace App::Vis
