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

static QuestsModel::Quests Concatenate(QuestsModel::Quests quests, const QuestsModel::Quests& claimed) {
  quests.insert(quests.end(), claimed.begin(), claimed.end());
  return quests;
}

// Replaces the button's handlers, because rows are reused for other quests.
static void SetButton(Lib::Ui::Comp::CButton& button, const std::string& name, QuestBaseItem& item,
                      const QuestCallback& onClick) {
  button.SetName(name);
  button.Clicked.Clear();
  button.Clicked.Add(&item, [&item, onClick] {
    if (onClick) onClick(item);
  });
}

static void SetDetailsButton(QuestBaseItem& item, const std::string& name) {
  if (!item.BtnDetails) return;
  SetButton(*item.BtnDetails, name, item, [](const QuestBaseItem& shown) {
    UiManager::Current()->WindowManager.OpenWindow("QuestWindow", QuestWindowController::QuestParams{shown.QProgress});
  });
}

void MainQuestsController::Init(const QuestsModel::Quests& activeQuests, const QuestsModel::Quests& claimedQuests) {
  allMainQuest = Concatenate(activeQuests, claimedQuests);
  MainQuestScroll->OnItemRefresh.Remove<&MainQuestsController::OnItemRefresh>(this);
  MainQuestScroll->OnItemRefresh.Add<&MainQuestsController::OnItemRefresh>(this);
  MainQuestScroll->Init(int(allMainQuest.size()));
  size_t rows = std::min<size_t>(allMainQuest.size(), QUESTS_LIMIT);
  for (size_t i = 0; i < rows; i++) {
    bool isNew = i == questItems.size();
    if (isNew) questItems.push_back(Engine::Instantiate(ItemPrefab, Owner())->Get<MainQuestItemController>());
    MainQuestItemController& item = *questItems[i];
    item.Owner()->SetActive(true);
    Show(item, int(i));
    if (isNew) MainQuestScroll->AddItem(*item.Owner());
    else MainQuestScroll->ResetItem(*item.Owner());
  }
  for (size_t i = rows; i < questItems.size(); i++) questItems[i]->Owner()->SetActive(false);
}

void MainQuestsController::OnItemRefresh(Engine::Object& member, int newIndex) {
  Show(*member.Get<MainQuestItemController>(), newIndex);
}

void MainQuestsController::Show(MainQuestItemController& item, int index) {
  item.Refresh(allMainQuest.at(size_t(index)), index);
  SetButton(*item.BtnClaim, "BtnClaim_" + std::to_string(index), item, OnQuestClaim);
  SetDetailsButton(item, "BtnDetails_" + std::to_string(index));
}

void DailyQuestsController::Init(const QuestsModel::Quests& dailyQuests, const QuestsModel::Quests& claimedQuests) {
  UiManager::Current()->OnTimerTick.Remove<&DailyQuestsController::OnTimeTick>(this);
  UiManager::Current()->OnTimerTick.Add<&DailyQuestsController::OnTimeTick>(this);
  QuestsModel::Quests quests = Concatenate(dailyQuests, claimedQuests);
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
    SetButton(*item.BtnClaim, "BtnClaim_" + std::to_string(i), item, OnQuestClaim);
    SetButton(*item.BtnWhole, "BtnWhole_" + std::to_string(i), item, OnQuestClaim);
    SetDetailsButton(item, "BtnDaily_" + std::to_string(i));
  }
  for (size_t i = quests.size(); i < questItems.size(); i++) questItems[i]->Owner()->SetActive(false);
  OnTimeTick();
}

void DailyQuestsController::OnTimeTick() {
  if (!canRefresh) return;
  int64_t remaining =
      Player().Profile.QuestProgress.DailyRegenerationTimestamp + Day - TimeUtils::UnixTimeNowMilliseconds();
  auto seconds = float(std::max<int64_t>(remaining, 0)) / 1000;
  LblTimer->SetText(Lib::Ui::Translate("STR_RESETS_IN") + " " +
                    TimeUtils::FormatTime(seconds, TimeUtils::TimeMode::CLASSIC));
  if (remaining <= 0) FetchDailyQuests();
}

void DailyQuestsController::FetchDailyQuests() {
  canRefresh = false;
  if (OnCanLeaveChanged) OnCanLeaveChanged(false);
  Player().Actions->Accounts->Refresh(WithQuietInputLock(this, [this] {
    if (OnCanLeaveChanged) OnCanLeaveChanged(true);
    if (OnDailyReset) OnDailyReset();
    canRefresh = true;
  }));
}

void DailyQuestsController::OnClose() {
  canRefresh = false;
  if (Ref<UiManager> ui = UiManager::Current()) ui->OnTimerTick.Remove<&DailyQuestsController::OnTimeTick>(this);
}

}  // namespace App::Ui
