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
  Ref<Engine::Label> LblName;
  Ref<Engine::Label> LblInfo;
  Ref<MainQuestItemController> Item;  // Its first task, and what the quest brings.
  Ref<Engine::Label> LblOthers;       // All other tasks.
  Ref<Lib::Ui::Comp::CButton> BtnGo, BtnSkip;
  Ref<Engine::Label> LblSkipPrice;
  FIELDS_AFTER(WindowController, Required(LblName), Required(LblInfo), Required(Item), Required(LblOthers),
               Required(BtnGo), Required(BtnSkip), Required(LblSkipPrice))

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;

private:
  using Tasks = std::vector<QuestsUtils::Task>;
  void Show();
  Tasks::const_iterator NextTask() const;  // The first that isn't done; the end when all are.
  int DoneOf(size_t task) const { return task < quest.Progress.size() ? quest.Progress[task] : 0; }
  void SkipQuestTask();
  void ShowQuestTask();

  QuestsModel::QuestProgress quest;
};

}  // namespace App::Ui
