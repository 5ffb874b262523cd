/*
 * Switches the parts of a quest tile on and off to match the quest's state. Created starts with
 * the lock and no buttons, after which SetState and ShowFightBtn reveal what applies.
 */
#include "quests/quest_item.h"

#include "ui_common/text_utils.h"

namespace App::Ui {

void QuestItem::Created() {
  LockGo->SetActive(true);
  FightBtn->Owner()->SetActive(false);
  if (ClaimChestBtn) ClaimChestBtn->Owner()->SetActive(false);
  ClaimedTxt->SetActive(false);
}

// Running leaves the lock, the fight button and the counter as they are, so this state doesn't
// undo what Claimed or ForClaim did to them.
void QuestItem::SetState(State state) {
  bool isClaimed = state == State::Claimed;
  bool canClaim = state == State::ForClaim;
  CheckerImg->SetActive(isClaimed);
  if (ChestGlowGo) ChestGlowGo->SetActive(canClaim);
  if (ClaimChestBtn) ClaimChestBtn->Owner()->SetActive(canClaim);
  if (isClaimed || canClaim) LockGo->SetActive(false);
  if (canClaim) FightBtn->Owner()->SetActive(false);
  if (isClaimed) ClaimedTxt->SetActive(true);
  if (isClaimed) CounterPanel->SetActive(false);
}

void QuestItem::SetCounter(int progress, int max) {
  CounterProgressTxt->SetText(TextUtils::GetNumberWithSpacing(progress));
  CounterMaxTxt->SetText("/" + TextUtils::GetNumberWithSpacing(max));
}

}  // namespace App::Ui
