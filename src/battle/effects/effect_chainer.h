#pragma once

#include "battle/effects/base_effect.h"
#include "engine/core/collider.h"

namespace App::Vis {

// A timetable: it starts other effects, each in its time and at its place, and is over as soon as none of them runs any
// more: what comes after a gap never starts. If it is ended before that they go with it. When it leaves them alone, it
// is over with its last entry instead.
class EffectChainer final : public EffectComponent {
public:
  struct SubEffect {
    float Time = 0;
    RequiredRef<Engine::Object> Prefab;
    float Scale = 1;
    Ref<Engine::Object> Transform;   // Where; none is here.
    bool InsideTransform = false;    // It goes along with that.
    Ref<Engine::Collider> Collider;  // Or anywhere in this area.
    Color Tint;
    FIELDS(Time, Prefab, Scale, Transform, InsideTransform, Collider, Named("Color", Tint))
  };
  std::vector<SubEffect> Effects;
  bool KeepEffectsIndependent = false;
  FIELDS(Effects, KeepEffectsIndependent)

  void Run(BaseEffect& effect) override;
  void Update(BaseEffect& effect, float seconds) override;
  void Finish(BaseEffect& effect) override;

private:
  void Start(BaseEffect& effect, const SubEffect& entry);
  Vector3 PositionOf(const SubEffect& entry) const;

  struct StartedEffect {
    Ref<BaseEffect> Effect;
    int UseCount;
    bool IsRunning() const { return Effect && Effect->UseCount() == UseCount && Effect->IsRunning(); }
  };
  std::vector<bool> wasStarted;
  std::vector<StartedEffect> started;
};

}  // namespace App::Vis
