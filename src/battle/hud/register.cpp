#include "battle/hud/register.h"

#include "battle/hud/game_scene.h"
#include "battle/hud/pause_menu.h"

namespace App {

void RegisterBattleHud(Engine::World& world) {
  using namespace Ui;
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<GameSceneController>("GameSceneController");
  classes.Add<GameSceneView>("GameSceneView");
  classes.Add<BattleButtonController>("BattleButtonController");
  classes.Add<BattleButtonView>("BattleButtonView");
  classes.Add<BattleButtonDrag>("BattleButtonDrag");
  classes.Add<UnitSkillsController>("UnitSkillsController");
  classes.Add<UnitSkillButtonController>("UnitSkillButtonController");
  classes.Add<UnitSkillButtonView>("UnitSkillButtonView");
  classes.Add<CardSwitcher>("CardSwitcher");
  classes.Add<NewEnergyBar>("NewEnergyBar");
  classes.Add<NewEnergyBarSegment>("NewEnergyBarSegment");
  classes.Add<NonLinearEnergyAddon>("NonLinearEnergyAddon");
  classes.Add<SummonerProfile>("SummonerProfile");
  classes.Add<BattleTimer>("BattleTimer");
  classes.Add<BattleMessage>("BattleMessage");
  classes.Add<BattleCountDownTimeMessage>("BattleCountDownTimeMessage");
  classes.Add<CrownController>("CrownController");
  classes.Add<CrownStatusSlots>("CrownStatusSlots");
  classes.Add<CrownReceiveAnimation>("CrownReceiveAnimation");
  classes.Add<TauntController>("TauntController");
  classes.Add<BeatEmUpController>("BeatEmUpController");
  classes.Add<PauseMenuController>("PauseMenuController");
}

}  // namespace App
