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
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<QuestsLandingController, QuestsLandingView, MainQuestsController, DailyQuestsController>();
  classes.Add<MainQuestItemController, DailyQuestItemController, QuestsNotifController, QuestItem>();
  classes.Add<QuestWindowController>();

  Lib::Ui::WindowSamples["QuestWindow"] = [] {
    return QuestWindowController::QuestParams{{&Player().Data.Quests.begin()->second, {0}}};
  };
}

}  // namespace App
