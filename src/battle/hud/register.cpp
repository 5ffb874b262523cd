/*
 * Adds the component classes of the battle HUD to the registry of the given world.
 */
#include "battle/hud/register.h"

#include "battle/hud/game_scene.h"
#include "battle/hud/pause_menu.h"

namespace App {

void RegisterBattleHud(Engine::World& world) {
  using namespace Ui;
  Engine::ComponentRegistry& classes = world.Classes;
  // SyncPvpController isn't listed, because it is no component: GameSceneController holds it by
  // value and calls it directly.
  classes.Add<GameSceneController, GameSceneView, BattleButtonController, BattleButtonView, BattleButtonDrag>();
  classes.Add<UnitSkillsController, UnitSkillButtonController, UnitSkillButtonView, CardSwitcher, NewEnergyBar>();
  classes.Add<NewEnergyBarSegment, NonLinearEnergyAddon, SummonerProfile, BattleTimer, BattleMessage>();
  classes.Add<BattleCountDownTimeMessage, CrownController, CrownStatusSlots, CrownReceiveAnimation>();
  classes.Add<TauntController, BeatEmUpController, PauseMenuController>();
}

}  // namespace App
