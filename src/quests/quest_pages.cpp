/*
 * Fills the pages for main and daily quests with rows and connects their buttons. Both pages keep
 * the rows they have created and give them new quests and new click handlers on the next Init. The
 * main page has at most ten rows, which the scroll area hands back through OnItemRefresh, while
 * the daily page has a row for each quest. The daily page also counts down on the UI timer and
 * refreshes the account when the day is over. OnClose disconnects it from the timer.
 */
#include "quests/quest_pages.h"

#include <algorithm>

#include "base/date.h"
#include "data/user.h"
#include "engine/core/templates.h"
#include "net/account_actions.h"
#include "quests/quest_details.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/time_utils.h"

namespace App::Ui {

using Lib::Ui::UiManager;

// The first list is taken by value, so the caller's list isn't changed. Claimed quests end up
// behind the active ones.
static QuestsModel::Quests Concatenate(QuestsModel::Quests quests, const QuestsModel::Quests& claimed) {
  quests.insert(quests.end(), claimed.begin(), claimed.end());
  return quests;
}

// Replaces the button's handlers, because rows are reused for other quests.
static void SetUpButton(Lib::Ui::Comp::CButton& button, const std::string& name, QuestBaseItem& item,
                        const QuestCallback& onClick) {
  button.SetName(name);
  button.Clicked.Clear();
  // The handler holds a copy of the callback, so OnQuestClaim must be set before Init. A later
  // change reaches a row only when its buttons are set up again.
  button.Clicked.Add(&item, [&item, onClick] {
    if (onClick) onClick(item);
  });
}

static void SetUpDetailsButton(QuestBaseItem& item, const std::string& name) {
  if (!item.BtnDetails) return;
  SetUpButton(*item.BtnDetails, name, item, [](const QuestBaseItem& clickedItem) {
    // QProgress is read at the time of the click, so the window opens with the quest that the row
    // shows then.
    UiManager::Current()->WindowManager.OpenWindow("QuestWindow",
                                                   QuestWindowController::QuestParams{clickedItem.QProgress});
  });
}

void MainQuestsController::Init(const QuestsModel::Quests& activeQuests, const QuestsModel::Quests& claimedQuests) {
  allMainQuest = Concatenate(activeQuests, claimedQuests);
  // Removed first, so that calling Init again doesn't register the handler twice.
  MainQuestScroll->OnItemRefresh.Remove<&MainQuestsController::OnItemRefresh>(this);
  MainQuestScroll->OnItemRefresh.Add<&MainQuestsController::OnItemRefresh>(this);
  MainQuestScroll->Init(int(allMainQuest.size()));
  // With 25 quests there are 10 rows, and with 4 quests there are 4.
  size_t rowCount = std::min<size_t>(allMainQuest.size(), QUESTS_LIMIT);  // These rows are reused when scrolling.
  for (size_t i = 0; i < rowCount; i++) {
    // Rows are appended in order, so an index equal to the size means that this row doesn't exist
    // yet. New rows must be added to the scroll area, while existing ones only need a reset.
    bool isNewRow = i == questItems.size();
    if (isNewRow) questItems.push_back(Engine::Instantiate(ItemPrefab, Owner())->Get<MainQuestItemController>());
    MainQuestItemController& item = *questItems[i];
    item.Owner()->SetActive(true);
    ShowQuest(item, int(i));
    if (isNewRow) MainQuestScroll->AddItem(*item.Owner());
    else MainQuestScroll->ResetItem(*item.Owner());
  }
  // Rows left over from a longer list are hidden but kept for the next Init.
  for (size_t i = rowCount; i < questItems.size(); i++) questItems[i]->Owner()->SetActive(false);
}

void MainQuestsController::OnItemRefresh(Engine::Object& row, int newIndex) {
  ShowQuest(*row.Get<MainQuestItemController>(), newIndex);
}

void MainQuestsController::ShowQuest(MainQuestItemController& item, int index) {
  item.Refresh(allMainQuest.at(size_t(index)), index);
  SetUpButton(*item.BtnClaim, "BtnClaim_" + std::to_string(index), item, OnQuestClaim);
  SetUpDetailsButton(item, "BtnDetails_" + std::to_string(index));
}

void DailyQuestsController::Init(const QuestsModel::Quests& dailyQuests, const QuestsModel::Quests& claimedQuests) {
  UiManager::Current()->OnTimerTick.Remove<&DailyQuestsController::OnTimeTick>(this);
  UiManager::Current()->OnTimerTick.Add<&DailyQuestsController::OnTimeTick>(this);
  QuestsModel::Quests quests = Concatenate(dailyQuests, claimedQuests);
  // The sort is stable, so within a difficulty the active quests stay before the claimed ones.
  // Hard active, easy active, easy claimed becomes easy active, easy claimed, hard active.
  std::ranges::stable_sort(quests, {}, [](const QuestsModel::QuestProgress& quest) {
    return QuestsUtils::GetDifficultyIndex(quest.Def->Category);
  });
  LblNoQuests->SetActive(quests.empty());
  for (size_t i = 0; i < quests.size(); i++) {
    if (i == questItems.size())
      questItems.push_back(Engine::Instantiate(ItemPrefab, ItemsContent)->Get<DailyQuestItemController>());
    DailyQuestItemController& item = *questItems[i];
    item.Owner()->SetActive(true);
    item.Refresh(quests[i], int(i));
    SetUpButton(*item.BtnClaim, "BtnClaim_" + std::to_string(i), item, OnQuestClaim);
    SetUpButton(*item.BtnWhole, "BtnWhole_" + std::to_string(i), item, OnQuestClaim);
    SetUpDetailsButton(item, "BtnDaily_" + std::to_string(i));
  }
  for (size_t i = quests.size(); i < questItems.size(); i++) questItems[i]->Owner()->SetActive(false);
  // Shows the remaining time at once instead of on the next tick. If the day is already over, this
  // also requests the new quests.
  OnTimeTick();
}

void DailyQuestsController::OnTimeTick() {
  // Pauses the countdown while a request is running and after OnClose.
  if (!canRefresh) return;
  // The quests last one day from the moment they were generated. If that was 23 hours ago,
  // 3,600,000 milliseconds remain, which are shown as 3600 seconds.
  int64_t remainingMilliseconds =
      Player().Profile.QuestProgress.DailyRegenerationTimestamp + Day - TimeUtils::UnixTimeNowMilliseconds();
  auto remainingSeconds = float(std::max<int64_t>(remainingMilliseconds, 0)) / 1000;
  LblTimer->SetText(Lib::Ui::Translate("STR_RESETS_IN") + " " +
                    TimeUtils::FormatTime(remainingSeconds, TimeUtils::TimeMode::CLASSIC));
  if (remainingMilliseconds <= 0) FetchDailyQuests();
}

void DailyQuestsController::FetchDailyQuests() {
  // Must be set before the request, or further timer ticks would send more requests while this one
  // is running.
  canRefresh = false;
  if (OnCanLeaveChanged) OnCanLeaveChanged(false);
  Player().Actions->Accounts->Refresh(WithQuietInputLock(this, [this] {
    if (OnCanLeaveChanged) OnCanLeaveChanged(true);
    if (OnDailyReset) OnDailyReset();
    // Set last, so that if OnDailyReset calls Init, the OnTimeTick in it returns at once and can't
    // start another request from inside this callback.
    canRefresh = true;
  }));
}

void DailyQuestsController::OnClose() {
  canRefresh = false;
  // The page may close when the UI manager no longer exists, so it is checked first.
  if (Ref<UiManager> ui = UiManager::Current()) ui->OnTimerTick.Remove<&DailyQuestsController::OnTimeTick>(this);
}

}  // namespace App::Ui
