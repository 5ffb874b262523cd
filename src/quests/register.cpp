#include "quests/register.h"

#include "quests/quests_window.h"

namespace App {

void RegisterQuests(Engine::World& world) {
  using namespace Ui;
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<QuestsLandingController>("QuestsLandingController");
  classes.Add<QuestsLandingView>("QuestsLandingView");
  classes.Add<MainQuestsController>("MainQuestsController");
  classes.Add<DailyQuestsController>("DailyQuestsController");
  classes.Add<MainQuestItemController>("MainQuestItemController");
  classes.Add<DailyQuestItemController>("DailyQuestItemController");
  classes.Add<QuestsNotifController>("QuestsNotifController");
}

}  // namespace App
