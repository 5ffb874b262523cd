#include "quests/quests_window.h"

#include "data/user.h"
#include "kit/card_memory.h"
#include "kit/chest_params.h"
#include "kit/text_utils.h"
#include "kit/ui_message_box.h"
#include "kit/ui_utils.h"
#include "net/net_actions.h"
#include "player/hud_helper.h"
#include "res/sound_manager.h"
#include "ui/ui_manager.h"

namespace App::Ui {

void QuestsLandingView::OnOpen() { UiUtils::AcquireHud(); }
void QuestsLandingView::OnClose() { UiUtils::ReleaseHud(false); }

void QuestsLandingController::Init(const std::any&) {
  View->CloseStart.Remove<&QuestsLandingController::OnClose>(this);
  View->CloseStart.Add<&QuestsLandingController::OnClose>(this);
  QuestView().BtnBack->Clicked.Clear();
  QuestView().BtnBack->Clicked.Add(this, [this] { Context->WindowManager->CloseWindow(Name()); });
  MainQuests->OnQuestClaim = DailyQuest->OnQuestClaim = [this](QuestBaseItem& quest) { OnClaimClick(quest); };
  DailyQuest->OnDailyReset = [this] { Refresh(); };
  DailyQuest->OnBusy = [this](bool canLeave) { EnableBackKey(canLeave); };
  Refresh();
  if (QuestsUtils::IsQuestTypeCompleted("Static")) BookmarkCntr->BookmarkClick(1);
}

void QuestsLandingController::Refresh() {
  model.Load();
  MainQuests->Init(model.ActiveMainQuests, model.ClaimedMainQuests);
  DailyQuest->Init(model.ActiveDailyQuests, model.ClaimedDailyQuests);
}

void QuestsLandingController::EnableBackKey(bool state) {
  QuestView().BtnBack->SetInteractable(state);
  QuestView().BtnBack->BackKeyClick = state;
}

void QuestsLandingController::OnClaimClick(QuestBaseItem& quest) {
  Context->UiManager->ShowNetActionLoading(false);
  questForClaim = &quest;
  Data::UserSnapshot::Save();
  const Db::QuestDefinition& def = *quest.QProgress.Def;
  if (!Context->User->Data.SlotChests.Contains(def.RewardChest)) {
    if (def.RewardHC > 0) HudHelper::EnableManualHcUpdate(def.RewardHC, 0);
    if (def.RewardSC > 0) HudHelper::EnableManualScUpdate(def.RewardSC, 0);
  }
  Context->User->Actions->ClaimQuestReward(def.Id, [self = Ref<QuestsLandingController>(this)](const Net::Api::ClaimQuestRewardResponse& response) {
    if (self) self->OnClaimQuestRewardResponse(response);
  });
}

void QuestsLandingController::OnClaimQuestRewardResponse(const Net::Api::ClaimQuestRewardResponse& response) {
  Data::UserStatusData before = Data::UserSnapshot::GetUserData();
  const Db::Reward& reward = response.Reward;
  std::vector<std::string> received;
  for (const auto& [id, count] : reward.Units) received.push_back(id);
  Data::NewUnitsHelper::CheckForNewUnits(received, before.OwnedUnits);

  QuestBaseItem& quest = *questForClaim;
  Vector3 place = quest.Owner()->Position();
  if (const Db::SlotChestDefinition* chest = Context->User->Data.SlotChests.Find(quest.QProgress.Def->RewardChest)) {
    UiMessageBox::OpenNewChestWindow(reward, chest->ChestType, chest->Stars, ChestParams{.UserStatusData = before});
  } else {
    if (reward.Hard > 0) HudHelper::PlayGemsParticles(0, place);
    if (reward.Soft > 0) HudHelper::PlayCoinsParticles(0, place);
    for (const auto& [id, count] : reward.Units) HudHelper::PlayFlyingText(std::to_string(count) + "x " + TextUtils::GetUnitName(Context->User->Data.Units[id].Name), place);
  }
  Context->SoundManager->PlaySfx("QuestDone");
  quest.SetClaimed();
  questForClaim = nullptr;
  Refresh();
  Context->UiManager->HideNetActionLoading();
}

void QuestsNotifController::Started() {
  if (!Lib::Ui::UiManager::Current()->Context.User) return Show(0);
  Lib::Ui::UiManager::Current()->Context.User->Events.OnQuestProgressUpdated.Add<&QuestsNotifController::Refresh>(this);
  Refresh();
}

}  // namespace App::Ui
