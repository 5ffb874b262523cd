/*
 * Registers the component classes of the two-player mode and starts that mode. RegisterKiosk only
 * makes classes known; StartKiosk puts another class under the name "BattleSession" and then loads
 * the intro scene.
 */
#include "kiosk/register.h"

#include "kiosk/kiosk_battle.h"
#include "kiosk/kiosk_root.h"
#include "kiosk/kiosk_versus.h"

namespace App {

void RegisterKiosk(Engine::World& world) {
  using namespace Kiosk;
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<VyxOMatRoot, VyxOMatKeyboardController, VyxOMatKeyCap, VyxOMatLandingSceneController>();
  classes.Add<VyxOMatVersusController, VyxOMatVersusTeamController, VyxOMatGameSceneController>();
  classes.Add<VyxOMatWinLoseController>();
}

void StartKiosk(Engine::World& world) {
  world.Classes.Add<Kiosk::VyxOMatSession>("BattleSession");  // Replaces the single-player session.
  // Comes after the swap, so the scene already finds the new session class under that name.
  world.LoadScene("VyxOMatIntro");
}

}  // namespace App
