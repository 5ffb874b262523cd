#include "battle/screens/register.h"

#include "battle/screens/battle_end.h"
#include "battle/screens/difficulty_meter.h"
#include "battle/screens/lose_window.h"
#include "battle/screens/post_battle_window.h"
#include "battle/screens/versus_view.h"
#include "battle/screens/versus_window.h"
#include "battle/screens/win_lose_window.h"

namespace App {

void RegisterBattleScreens(Engine::World& world) {
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<Vis::FinishBattleFlowResolver>("FinishBattleFlowResolver");
  classes.Add<Ui::DifficultyMeterWidget>("DifficultyMeterWidget");
  classes.Add<Ui::LoseController>("LoseController");
  classes.Add<Ui::PostBattleController>("PostBattleController");
  classes.Add<Ui::PostBattleView>("PostBattleView");
  classes.Add<Ui::ScoreItem>("ScoreItem");
  classes.Add<Ui::VersusWindowController>("VersusWindowController");
  classes.Add<Ui::VersusWindowView>("VersusWindowView");
  classes.Add<Ui::WinLoseController>("WinLoseController");
  classes.Add<Ui::WinLoseView>("WinLoseView");
}

}  // namespace App
