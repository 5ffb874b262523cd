/*
 * Adds the component classes of the battle view to a world's class registry. The registry belongs
 * to the world, so each world needs its own call. A new component class has to be added to one of
 * these lists to be registered here; NoEffects, although a component, is not among them.
 */
#include "battle/view/register.h"

#include "battle/view/battle_cache.h"
#include "battle/view/battle_env.h"
#include "battle/view/boss_taunts.h"
#include "battle/view/dim_bg.h"
#include "battle/view/env_effects.h"
#include "battle/view/mission_env_param.h"
#include "battle/view/object_list.h"
#include "battle/view/parallax.h"
#include "battle/view/preview_session.h"
#include "battle/view/scenery.h"
#include "battle/view/session.h"
#include "battle/view/sfx_visual_list.h"
#include "battle/view/speech_bubble.h"

namespace App {

void RegisterBattleView(Engine::World& world) {
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<Vis::BattleSession, Vis::BattlePreviewSession, Vis::Cheat, Vis::BattleCache, Vis::KvBattlePoolData>();
  classes.Add<Vis::SfxVisualList, Vis::BattleEnv, Vis::MissionEnvParam, Vis::ParallaxLayer, Vis::EnvObject>();
  classes.Add<Vis::RainEnvEffect, Vis::EnvFlyThrough, Vis::Library::ObjectList, Vis::Library::Prefab, Vis::Sways>();
  classes.Add<Vis::Drifts, Vis::FillsView, Vis::DimBg, Vis::BattleSpeechBubble, Vis::BossIntroController>();
}

}  // namespace App
