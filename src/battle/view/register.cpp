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
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<Vis::BattleSession>("BattleSession");
  classes.Add<Vis::BattlePreviewSession>("BattlePreviewSession");
  classes.Add<Vis::Cheat>("Cheat");
  classes.Add<Vis::BattleCache>("BattleCache");
  classes.Add<Vis::KvBattlePoolData>("KvBattlePoolData");
  classes.Add<Vis::SfxVisualList>("SfxVisualList");
  classes.Add<Vis::BattleEnv>("BattleEnv");
  classes.Add<Vis::MissionEnvParam>("MissionEnvParam");
  classes.Add<Vis::ParallaxLayer>("ParallaxLayer");
  classes.Add<Vis::EnvObject>("EnvObject");
  classes.Add<Vis::RainEnvEffect>("RainEnvEffect");
  classes.Add<Vis::EnvFlyThrough>("EnvFlyThrough");
  classes.Add<Vis::Library::ObjectList>("ObjectList");
  classes.Add<Vis::Library::Prefab>("Prefab");
  classes.Add<Vis::Sways>("Sways");
  classes.Add<Vis::Drifts>("Drifts");
  classes.Add<Vis::FillsView>("FillsView");
  classes.Add<Vis::DimBg>("DimBg");
  classes.Add<Vis::BattleSpeechBubble>("BattleSpeechBubble");
  classes.Add<Vis::BossIntroController>("BossIntroController");
}

}  // namespace App
