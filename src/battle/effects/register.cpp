/*
 * Adds the component classes of battle effects, from the manager to the individual effects, to the
 * class registry of the world it is given.
 */
#include "battle/effects/register.h"

#include "battle/effects/blast_effect.h"
#include "battle/effects/collect_effect.h"
#include "battle/effects/effect_chainer.h"
#include "battle/effects/effect_manager.h"
#include "battle/effects/scaling_beam.h"
#include "battle/effects/unit_intro.h"

namespace App {

void RegisterBattleEffects(Engine::World& world) {
  // This has to be a reference: with a copy, the classes added below would be lost when the
  // function returns.
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<Vis::EffectManager, Vis::BaseEffect, Vis::PointFollower, Vis::BodyModifierEffect, Vis::FlipEffect,
              Vis::ShakeEffect>();
  classes.Add<Vis::FadeEffect, Vis::SwellEffect, Vis::BlastEffect, Vis::WordEffect, Vis::WalkEffect>();
  classes.Add<Vis::ScreenAnchor, Vis::EffectChainer, Vis::CollectEffect, Vis::ScalingBeamEffect, Vis::TrailEffect>();
  classes.Add<Vis::UnitIntroCSEffect>();
}

}  // namespace App
