#include "quests/register.h"

#include "data/user.h"
#include "quests/quest_details.h"
#include "quests/quest_item.h"
#include "quests/quests_window.h"
#include "ui/game.h"
#include "ui/window_samples.h"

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
  classes.Add<QuestItem>("QuestItem");
  classes.Add<QuestWindowController>("QuestWindowController");

  Lib::Ui::WindowSamples["QuestWindow"] = [] {
    return QuestWindowController::QuestParams{{&Player().Data.Quests.begin()->second, {0}}};
  };
}

}  // namespace App
