/*
 * Prepares a world in which a scene file can contain a battle. The constructor registers the
 * component classes by name, which has to happen before a test loads such a scene.
 */
#pragma once

#include "../../ui_common/ui_common_test.h"
#include "battle/effects/register.h"
#include "battle/hud/register.h"
#include "battle/view/register.h"
#include "battle/view/scenario_session.h"
#include "cards/register.h"
#include "figure/register.h"
#include "motion/register.h"
#include "player/register.h"
#include "res/async_resource_factory.h"

// Registers everything that is needed to show a battle. ScenarioSession::Scenario defines the battle.
struct BattleSceneTest : UiCommonTest {
  BattleSceneTest() {
    App::RegisterMotion(world);
    App::RegisterFigure(world);
    App::RegisterPlayer(world);
    App::RegisterCards(world);
    App::RegisterBattleView(world);
    App::RegisterBattleEffects(world);
    App::RegisterBattleHud(world);
    ui->Context.SoundManager->Init(std::string("Prefabs/Snd/UiSoundDefs"));
    Ref<Engine::Object> services = Engine::Object::New("Services");
    services->Keep();
    ui->Context.AsyncFactory = services->Add<App::AsyncResourceFactory>();
    world.Classes.Add<App::Vis::ScenarioSession>("BattleSession");
  }
  // Leaves the battle scene while the world, which belongs to the base class, still exists. The
  // two frames let the change of scene take effect.
  ~BattleSceneTest() override { world.LoadScene("Restart"), Frames(2); }
};
