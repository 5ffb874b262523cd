#include "battle/effects/register.h"

#include "battle/effects/blast_effect.h"
#include "battle/effects/collect_effect.h"
#include "battle/effects/effect_chainer.h"
#include "battle/effects/effect_manager.h"
#include "battle/effects/scaling_beam.h"

namespace App {

void RegisterBattleEffects(Engine::World& world) {
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<Vis::EffectManager>("EffectManager");
  classes.Add<Vis::BaseEffect>("BaseEffect");
  classes.Add<Vis::OnPoint>("OnPoint");
  classes.Add<Vis::BodyLook>("BodyLook");
  classes.Add<Vis::FlipEffect>("FlipEffect");
  classes.Add<Vis::ShakeEffect>("ShakeEffect");
  classes.Add<Vis::FadeEffect>("FadeEffect");
  classes.Add<Vis::SwellEffect>("SwellEffect");
  classes.Add<Vis::BlastEffect>("BlastEffect");
  classes.Add<Vis::WordEffect>("WordEffect");
  classes.Add<Vis::OnScreen>("OnScreen");
  classes.Add<Vis::EffectChainer>("EffectChainer");
  classes.Add<Vis::CollectEffect>("CollectEffect");
  classes.Add<Vis::ScalingBeamEffect>("ScalingBeamEffect");
}

}  // namespace App
