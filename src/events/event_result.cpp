/*
 * Shows the player's result in an ended event and pays out its rewards one tap at a time. Init
 * copies the message, notes the current balance and has BuildRewards split the prize into
 * single-kind entries, each with its own item on screen. ClaimClick then walks both lists with one
 * shared index, and CollectPrize adds the current entry to the local profile. Once the index
 * reaches the end, the next tap closes the window.
 */
#include "events/event_result.h"

#include "data/chest_records.h"
#include "data/user.h"
#include "player/hud_helper.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/chest_params.h"
#include "ui_common/text_utils.h"
#include "ui_common/ui_message_box.h"
#include "ui_common/ui_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;

void EventLeaderRewardController::Created() {
  WindowController::Created();
  BtnClaim->Clicked.Add<&EventLeaderRewardController::ClaimClick>(this);
  // Acquiring and releasing the HUD are tied to the start of opening and closing, so each window
  // that opens gives back what it took.
  View->OpenStart.Add(this, [](Lib::Ui::Window&) { UiUtils::AcquireHud(); });
  View->CloseStart.Add(this, [](Lib::Ui::Window&) { UiUtils::ReleaseHud(/*toBaseLayer*/ false); });
}

void EventLeaderRewardController::Init(const std::any& param) {
  // The cast throws std::bad_any_cast unless the caller passes exactly an EventResultParams.
  resultParams = std::any_cast<EventResultParams>(param);
  const Usr::Data::EventResultMessage& message = *resultParams.Message;
  // CollectPrize overwrites the profile's balance with these running totals, so they have to start
  // from it.
  tmpSC = Player().Profile.SoftCurrency;
  tmpHC = Player().Profile.HardCurrency;
  // The message contains either the text key of the event's name or the event's ID.
  std::string eventName = Translate(message.EventNameTxtId);
  const Db::LiveOpsEvent* event = Player().Data.LiveOpsEvents.Find(message.EventNameTxtId);
  // An empty translation means the field wasn't a usable text key, so the name comes from the
  // event found by ID, if there is one.
  LblEventName->SetText(eventName.empty() && event ? Translate(event->Name) : eventName);
  std::string resultText =
      Translate("STR_BEAT_EM_UP_RESULT_DESC", {{"score", TextUtils::GetNumberWithSpacing(message.Score)},
                                               {"position", std::to_string(message.LeaderboardPosition)}});
  LblWinnerDesc->SetText(resultText);
  LblLoserDesc->SetText(resultText);
  BuildRewards();
  // Relies on BuildRewards having filled the list. Just one of the two panels is visible, which is
  // why both descriptions get the same text.
  PnlWinner->SetActive(!rewardList.empty());
  PnlLoser->SetActive(rewardList.empty());
  LblButton->SetText(Translate(rewardList.empty() ? "STR_OK" : "STR_CLAIM"));
}

// Splits the prize in a fixed order, which is also the claiming order: card, gear, chest, HC, SC.
// For example, a prize with a card and 500 SC gives two entries, so two taps claim them and a
// third closes the window.
void EventLeaderRewardController::BuildRewards() {
  // With no entry both lists stay empty, so Init shows the loser panel and the first tap closes
  // the window.
  if (resultParams.Message->TierRewards.empty()) return;
  const Prize& rewards = resultParams.Message->TierRewards.front();  // The server sends all rewards in one entry.
  if (!rewards.CardId.empty()) rewardList.push_back({.CardId = rewards.CardId, .CardAmount = rewards.CardAmount});
  if (!rewards.GearId.empty()) rewardList.push_back({.GearId = rewards.GearId});
  if (!rewards.ChestId.empty()) rewardList.push_back({.ChestId = rewards.ChestId, .ChestReward = rewards.ChestReward});
  if (rewards.HC > 0) rewardList.push_back({.HC = rewards.HC});
  if (rewards.SC > 0) rewardList.push_back({.SC = rewards.SC});
  // Items are created in list order, so the same index finds a prize and its item in ClaimClick.
  for (const Prize& prize : rewardList) {
    Ref<EventReward> item = Get<EventRewardFactory>()->CreateEventResultReward({.SC = prize.SC,
                                                                                .HC = prize.HC,
                                                                                .ChestId = prize.ChestId,
                                                                                .CardId = prize.CardId,
                                                                                .CardAmount = prize.CardAmount,
                                                                                .GearId = prize.GearId});
    if (item->Owner()->FindInChildren<CardController>(Engine::Include::Inactive))
      item->SetIconScale(EventReward::CardIconScale);
    item->Owner()->SetParent(PnlRewards, Engine::KeepTransform::Local);
    item->Owner()->SetLocalScale(1);
    rewardItemList.push_back(item);
  }
}

void EventLeaderRewardController::ClaimClick() {
  // True after the last claim, and at once if there was nothing to claim.
  if (claimedIndex >= rewardList.size()) {
    if (resultParams.OnClose) resultParams.OnClose();
    return Context->WindowManager->CloseWindow(Name());
  }
  CollectPrize(rewardList[claimedIndex], rewardItemList[claimedIndex]->Owner());
  rewardItemList[claimedIndex]->SetClaimed();
  claimedIndex++;
  // The window stays open after the last claim so that the player can see it; only the label
  // changes until the next tap.
  if (claimedIndex == rewardList.size()) LblButton->SetText(Translate("STR_OK"));
}

void EventLeaderRewardController::CollectPrize(const Prize& prize, const Ref<Engine::Object>& item) {
  Usr::User& user = Player();
  // Null for a prize without a chest and also for an ID that isn't in SlotChests. Either way the
  // prize's own SC and HC are paid.
  const Db::SlotChestDefinition* chest = prize.ChestId.empty() ? nullptr : user.Data.SlotChests.Find(prize.ChestId);
  if (!chest) Get<EventRewardFactory>()->CreateClaimEffect(prize.SC, prize.HC, item);
  // A chest pays the contents stored in the message: with a total of 1000 and a chest holding 250
  // Soft, the new total is 1250.
  tmpSC += chest ? prize.ChestReward.Soft : prize.SC;
  tmpHC += chest ? prize.ChestReward.Hard : prize.HC;
  // The HUD shows these values, so each reward is added when it is claimed.
  user.Profile.SoftCurrency = tmpSC;
  user.Profile.HardCurrency = tmpHC;
  if (!chest) return;
  // The chest window expects the player's cards to include the reward already, and subtracts it to show the previous
  // numbers of copies.
  for (const auto& [id, copies] : prize.ChestReward.Units) {
    // Changes the counts of cards that are already in OwnedCards; other IDs are passed over.
    if (Usr::Data::CardInfo* card = user.Profile.Cards.OwnedCards.Find(id)) user.AddCountToUnit(*card, copies);
  }
  // Runs when the chest window closes, and looks the HUD up only then because it may be gone by
  // that time.
  auto refreshHud = [] {
    if (Ref<MainHudController> hud = HudHelper::GetHud()) hud->RefreshHUD();
  };
  UiMessageBox::OpenNewChestWindow(prize.ChestReward, chest->ChestType, chest->Stars,
                                   ChestParams{.OnWindowClose = refreshHud});
}

}  // namespace App::Ui
