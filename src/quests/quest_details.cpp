/*
 * Shows one quest in a window and keeps it up to date while its progress changes. Init copies the
 * quest and calls ShowProgress, which later runs again on progress events and sets the labels, the
 * buttons and the panel height. The buttons look up the next unfinished task when they are
 * clicked, so they act on the latest progress. Created must run before Init, because FitPanel
 * needs the height measured there.
 */
#include "quests/quest_details.h"

#include <fmt/format.h>

#include <algorithm>

#include "data/user.h"
#include "framework/rect_extensions.h"
#include "net/card_actions.h"
#include "quests/quest_claim.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/text_utils.h"
#include "ui_common/ui_message_box.h"
#include "ui_common/window_closer.h"

namespace App::Ui {

using Lib::Ui::Translate;

void QuestWindowController::Created() {
  WindowController::Created();
  // FitPanel calculates from this original height, not from the current one, so that repeated
  // refreshes don't shrink the panel further.
  heightWithButtons = Panel->SizeDelta().y;
  BtnGo->Clicked.Add<&QuestWindowController::ShowQuestTask>(this);
  BtnSkip->Clicked.Add<&QuestWindowController::AskToSkip>(this);
  // The quest is read at the time of the click, so this handler can be added before Init has set
  // it.
  Item->BtnClaim->Clicked.Add(
      this, [this] { ClaimQuest(*quest.Def, Kelvar::CenterOf(*Item->Owner()), MakeCloseCallback(*this)); });
}

void QuestWindowController::Init(const std::any& param) {
  quest = std::any_cast<const QuestParams&>(param).Quest;
  LblName->SetText(Translate(quest.Def->QuestNameID));
  LblInfo->SetText(Translate(quest.Def->QuestDescID));
  Player().Events.OnQuestProgressUpdated.Add<&QuestWindowController::ShowProgress>(this);
  ShowProgress();
  // A claimed quest still counts as available even if it has no progress entry, so claiming it
  // isn't mistaken for missing it.
  auto isStillAvailable = [this] {
    const std::string& id = quest.Def->Id;
    return Player().GetQuestProgress(id) || QuestsUtils::IsQuestClaimed(id);
  };
  CloseWhenExpired(*this, isStillAvailable, "STR_MISSED_QUEST");
}

// Progress that reaches or exceeds the count is done, and missing progress counts as 0. With
// counts 3 and 5 and progress {3}, the result is the second task, because 0 < 5.
QuestWindowController::Tasks::const_iterator QuestWindowController::FindNextTask() const {
  const Tasks& tasks = quest.Def->Tasks;
  size_t index = 0;
  while (index < tasks.size() && GetTaskProgress(index) >= tasks[index].Count) index++;
  return tasks.begin() + std::ptrdiff_t(index);
}

void QuestWindowController::ShowProgress() {
  // If the user has no progress entry for this quest, the window keeps the progress it showed
  // last.
  if (const auto* progress = Player().GetQuestProgress(quest.Def->Id)) quest.Progress = progress->TaskProgress;
  Item->Refresh(quest, /*index*/ 0);  // Shows the first task. The label below it lists the others.
  const Tasks& tasks = quest.Def->Tasks;
  std::string otherTasks;
  for (size_t i = 1; i < tasks.size(); i++) {
    otherTasks += fmt::format("{} ({}/{})\n", QuestsUtils::GetTaskDescription(tasks[i]).Text,
                              std::min(GetTaskProgress(i), tasks[i].Count), tasks[i].Count);
  }
  LblOtherTasks->SetText(otherTasks);
  // Must come after Item->Refresh, which updates IsCompleted. It also guards the lines below: they
  // dereference FindNextTask, which must not be done with the end iterator.
  bool isInProgress = !Item->IsCompleted && FindNextTask() != tasks.end();
  BtnGo->Owner()->SetActive(isInProgress && QuestsUtils::HasTaskLink(*FindNextTask()));
  BtnSkip->Owner()->SetActive(isInProgress && FindNextTask()->SkipPrice > 0);
  constexpr int iconPercent = 150;  // As a percentage of the text size.
  if (isInProgress)
    LblSkipPrice->SetText(fmt::format("{} {}{}", Translate("STR_SKIP"),
                                      TextUtils::GetTagForInlineSprite("ico_gems", iconPercent),
                                      FindNextTask()->SkipPrice));
  FitPanel();
}

// Makes the panel smaller if it has no buttons.
void QuestWindowController::FitPanel() {
  constexpr float buttonsHeight = 180;
  bool hasButtons = BtnGo->Owner()->IsActiveSelf() || BtnSkip->Owner()->IsActiveSelf();
  float otherTasksHeight = LblOtherTasks->Text().empty() ? 0 : LblOtherTasks->Get<Engine::Rectangle>()->Size().y;
  // With buttons, the panel keeps its full height. Without them, a height of 600 and a label of 60
  // for the other tasks give 600 - 180 + 60 = 480.
  Panel->SetHeight(hasButtons ? heightWithButtons : heightWithButtons - buttonsHeight + otherTasksHeight);
}

void QuestWindowController::ShowQuestTask() {
  // Copied before the windows close, because FindNextTask reads this window's members.
  QuestsUtils::Task task = *FindNextTask();
  Context->WindowManager->CloseAllWindows();
  QuestsUtils::GoToQuestTask(task);
}

void QuestWindowController::AskToSkip() {
  std::string price = TextUtils::GetNumberWithSpacing(FindNextTask()->SkipPrice);
  // The iterator remembers which task the price was shown for. It can be compared later because it
  // points into the quest's definition, not into the progress that ShowProgress replaces.
  UiMessageBox::OpenYesNoMessage(Translate("STR_QUESTION_SKIP_TASK", {{"value", price}}), "STR_TICK_OFF",
                                 IfAlive(this, [this, task = FindNextTask()] {
                                   // Do nothing if the task has been done in the meantime.
                                   if (FindNextTask() == task) SkipQuestTask();
                                 }));
}

void QuestWindowController::SkipQuestTask() {
  Db::Cost cost{.Hard = FindNextTask()->SkipPrice};
  if (!Player().CanPay(cost)) return UiMessageBox::OpenNotEnoughResources(cost);
  Player().Actions->Cards->SkipQuestTask(quest.Def->Id, int(FindNextTask() - quest.Def->Tasks.begin()),
                                         WithInputLock([] {}));  // OnQuestProgressUpdated refreshes the window.
}

}  // namespace App::Ui
