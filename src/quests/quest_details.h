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
  Must<Engine::Rectangle> Panel;  // As high as what it shows.
  Must<Engine::Label> LblName;
  Must<Engine::Label> LblInfo;
  Must<MainQuestItemController> Item;  // Its first task, and what the quest brings.
  Must<Engine::Label> LblOthers;       // All other tasks.
  Must<Lib::Ui::Comp::CButton> BtnGo, BtnSkip;
  Must<Engine::Label> LblSkipPrice;
  FIELDS_AFTER(WindowController, Panel, LblName, LblInfo, Item, LblOthers, BtnGo, BtnSkip, LblSkipPrice)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;

private:
  using Tasks = std::vector<QuestsUtils::Task>;
  void Show();
  void FitPanel();
  Tasks::const_iterator NextTask() const;  // The first that isn't done; the end when all are.
  int DoneOf(size_t task) const { return task < quest.Progress.size() ? quest.Progress[task] : 0; }
  void AskToSkip();
  void SkipQuestTask();
  void ShowQuestTask();

  QuestsModel::QuestProgress quest;
  float fullHeight = 0;
};

}  // namespace App::Ui
