/*
 * Connects the quest pages and the quest badge to the player's data. Opening the window loads a
 * model from the profile and hands its lists to the two pages. A claim, a daily reset and a
 * progress event all lead back to the same Refresh, which loads everything again instead of
 * patching single quests. The badge listens to the same progress event on its own and shows only a
 * count.
 */
#include "quests/quests_window.h"

#include "base/if_alive.h"
#include "data/globals.h"
#include "data/user.h"
#include "framework/rect_extensions.h"
#include "quests/quest_claim.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"
#include "ui_common/ui_utils.h"

namespace App::Ui {

using Lib::Ui::Evt::Event;

void QuestsLandingView::OnOpen() { UiUtils::AcquireHud(); }
void QuestsLandingView::OnClose() { UiUtils::ReleaseHud(false); }

void QuestsLandingController::Init(const std::any&) {
  // Removing the handler before adding it keeps a repeated Init from subscribing it twice.
  View->CloseStart.Remove<&QuestsLandingController::OnClose>(this);
  View->CloseStart.Add<&QuestsLandingController::OnClose>(this);
  QuestView().BtnBack->Clicked.Clear();
  QuestView().BtnBack->Clicked.Add(this, [this] { Context->WindowManager->CloseWindow(Name()); });
  MainQuests->OnQuestClaim = DailyQuest->OnQuestClaim = [this](QuestBaseItem& quest) { OnClaimClick(quest); };
  DailyQuest->OnDailyReset = [this] { Refresh(); };
  DailyQuest->OnCanLeaveChanged = [this](bool canLeave) { EnableBackKey(canLeave); };
  Refresh();
  Player().Events.OnQuestProgressUpdated.Remove<&QuestsLandingController::OnProgress>(this);
  Player().Events.OnQuestProgressUpdated.Add<&QuestsLandingController::OnProgress>(this);
  if (QuestsUtils::IsQuestTypeCompleted("Static")) BookmarkCntr->BookmarkClick(1);  // The page with the main quests.
}

void QuestsLandingController::Refresh() {
  model.Load();
  MainQuests->Init(model.ActiveMainQuests, model.ClaimedMainQuests);
  DailyQuest->Init(model.ActiveDailyQuests, model.ClaimedDailyQuests);
}

// Refreshes the quests when their progress has changed. Keeps the scroll position, because the player may be reading.
void QuestsLandingController::OnProgress() {
  // The position has to be read before Refresh, which initialises the list again.
  Lib::Ui::VerticalScrollArea& list = *MainQuests->MainQuestScroll;
  float scrollPosition = list.ScrollRect->NormalizedPosition().y;
  Refresh();
  list.SetScrollOffset(scrollPosition);
}

// Blocks or allows the button and the back key together, so that neither remains a way out while
// the daily page forbids leaving.
void QuestsLandingController::EnableBackKey(bool state) {
  QuestView().BtnBack->SetInteractable(state);
  QuestView().BtnBack->BackKeyClick = state;
}

void QuestsLandingController::OnClaimClick(QuestBaseItem& quest) {
  // The callback uses this controller, so IfAlive guards it in case the claim finishes after the
  // window has gone.
  ClaimQuest(*quest.QProgress.Def, Kelvar::CenterOf(*quest.Owner()), IfAlive(this, [this] { Refresh(); }));
}

void QuestsNotifController::Started() {
  if (!Game().User) return Show(0);  // There is no player in the gallery (scenes for developers).
  Event::Register<&QuestsNotifController::OnEventReceived>(this);
  Player().Events.OnQuestProgressUpdated.Add<&QuestsNotifController::Refresh>(this);
  Refresh();
}

void QuestsNotifController::Refresh() {
  const Usr::User& user = Player();
  // While quests are locked, the badge gets 0 even if some could already be claimed.
  bool isOpen = user.Data.Utils.FulFillRequirements(user.Data.Globals.QuestsLockedLevelOrMission, user);
  Show(isOpen ? QuestsUtils::GetCompletedQuestsCount() : 0);
}

void QuestsNotifController::OnEventReceived(const Event& event) {
  if (event.Type == Lib::Ui::Evt::Types::SceneLoaded && event.Param == KvUiConfig::Scene::Map) Refresh();
}

}  // namespace App::Ui
