#include "quests/quest_details.h"

#include "ui/text_ext.h"
#include "ui/ui_manager.h"

namespace App::Ui {

void QuestWindowController::Init(const std::any& param) {
  const auto& quest = std::any_cast<const QuestParams&>(param).Quest;
  LblName->SetText(Lib::Ui::Translate(quest.Def->QuestNameID));
  LblInfo->SetText(Lib::Ui::Translate(quest.Def->QuestDescID));
  Item->Refresh(quest, 0);
  const auto& tasks = quest.Def->Tasks;
  BtnGo->Owner()->SetActive(!tasks.empty() && QuestsUtils::HasPlace(tasks[0]));
  BtnGo->Clicked.Clear();
  BtnGo->Clicked.Add(this, [this, tasks] {
    Context->WindowManager->CloseAllWindows();
    QuestsUtils::GoToQuestTask(tasks[0]);
  });
}

}  // namespace App::Ui
