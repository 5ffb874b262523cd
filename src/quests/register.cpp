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

  // Sample data that lets tools open the window on its own.
  Lib::Ui::WindowSamples["QuestWindow"] = [] {
    const Db::QuestDefinition& firstQuest = Player().Data.Quests.begin()->second;
    return QuestWindowController::QuestParams{{.Def = &firstQuest, .Progress = {0}}};  // A task that isn't done yet.
  };
}

}  // namespace App
