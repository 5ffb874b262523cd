#pragma once

#include "quests/quest_items.h"
#include "ui/window.h"

namespace App::Ui {

// "QuestWindow": one quest, how far its tasks are, and the way to where the next one can be done. Who can't wait pays.
class QuestWindowController final : public Lib::Ui::WindowController {
public:
  struct QuestParams {
    QuestsModel::QuestProgress Quest;
  };
  RequiredRef<Engine::Rectangle> Panel;  // As high as what it shows.
  RequiredRef<Engine::Label> LblName;
  RequiredRef<Engine::Label> LblInfo;
  RequiredRef<MainQuestItemController> Item;  // Its first task, and what the quest brings.
  RequiredRef<Engine::Label> LblOtherTasks;   // All other tasks.
  RequiredRef<Lib::Ui::Comp::CButton> BtnGo, BtnSkip;
  RequiredRef<Engine::Label> LblSkipPrice;
  FIELDS_WITH_BASE(WindowController, Panel, LblName, LblInfo, Item, LblOtherTasks, BtnGo, BtnSkip, LblSkipPrice)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;

private:
  using Tasks = std::vector<QuestsUtils::Task>;
  void Show();
  void FitPanel();
  Tasks::const_iterator NextTask() const;  // The first that isn't done; the end when all are.
  int GetTaskProgress(size_t task) const { return task < quest.Progress.size() ? quest.Progress[task] : 0; }
  void AskToSkip();
  void SkipQuestTask();
  void ShowQuestTask();

  QuestsModel::QuestProgress quest;
  float fullHeight = 0;
};

}  // namespace App::Ui
