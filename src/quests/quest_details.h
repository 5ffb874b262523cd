#pragma once

#include "quests/quest_items.h"
#include "ui/window.h"

namespace App::Ui {

// "QuestWindow": shows a quest with the progress of its tasks, and takes the player to where the next task can be done.
// Players can also pay to skip a task.
class QuestWindowController final : public Lib::Ui::WindowController {
public:
  struct QuestParams {
    QuestsModel::QuestProgress Quest;
  };
  RequiredRef<Engine::Rectangle> Panel;  // Its height depends on the content.
  RequiredRef<Engine::Label> LblName;
  RequiredRef<Engine::Label> LblInfo;
  RequiredRef<MainQuestItemController> Item;  // Shows the first task and the reward.
  RequiredRef<Engine::Label> LblOtherTasks;   // All other tasks.
  RequiredRef<Lib::Ui::Comp::CButton> BtnGo, BtnSkip;
  RequiredRef<Engine::Label> LblSkipPrice;
  FIELDS_WITH_BASE(WindowController, Panel, LblName, LblInfo, Item, LblOtherTasks, BtnGo, BtnSkip, LblSkipPrice)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;

private:
  using Tasks = std::vector<QuestsUtils::Task>;
  void ShowProgress();
  void FitPanel();
  // Returns the first task that isn't done, or the end iterator if all are done.
  Tasks::const_iterator FindNextTask() const;
  int GetTaskProgress(size_t task) const { return task < quest.Progress.size() ? quest.Progress[task] : 0; }
  void AskToSkip();
  void SkipQuestTask();
  void ShowQuestTask();

  QuestsModel::QuestProgress quest;
  float heightWithButtons = 0;
};

}  // namespace App::Ui
