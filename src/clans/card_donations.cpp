/*
 * Handles two waiting times in the clan chat: the reset of the daily donations and the delay
 * before the next card request. Both run on the UI's timer tick and work out the remaining time
 * anew from a timestamp in the player's profile, so an updated timestamp takes effect with the
 * next tick. The requester disables its button as soon as a card is requested, and the tick
 * enables it once the wait is over.
 */
#include "clans/card_donations.h"

#include "base/if_alive.h"
#include "clans/card_request_controller.h"
#include "clans/chat_controller.h"
#include "clans/clans_content_controller.h"
#include "common/experimentation.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/core/templates.h"
#include "net/clan_actions.h"
#include "net/session.h"
#include "ui/game.h"
#include "ui/resource_lists.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/time_utils.h"

namespace App::Ui {

using Lib::Ui::UiManager;

int64_t ChatCardDailyDonation::GetCountdown() {
  const Usr::User& player = Player();
  // The converted timestamp is in milliseconds, the rest in seconds. With a start at 1000 and a
  // reset timer of 600, 100 seconds are left at 1500. The result is negative once the time has
  // passed.
  int64_t startTime = Game().Session->ServerTimeToLocalTime(player.Profile.DailyDonationTimestamp) / 1000;
  return startTime + player.Data.Globals.DailyDonationResetTimer - TimeUtils::UnixTimeNow();
}

void ChatCardDailyDonation::Init() {
  isCountdownRunning = GetCountdown() > 0;
  auto& timerTick = UiManager::Current()->OnTimerTick;
  // Avoid a duplicate handler if Init is called again.
  timerTick.Remove<&ChatCardDailyDonation::OnTimeTick>(this);
  timerTick.Add<&ChatCardDailyDonation::OnTimeTick>(this);
}

void ChatCardDailyDonation::OnTimeTick() {
  int64_t secondsLeft = GetCountdown();
  if (!isCountdownRunning) isCountdownRunning = secondsLeft > 0;  // A day begins with the first donation.
  if (!isCountdownRunning) return;
  OnCountdown(secondsLeft);
  // At exactly 0 the countdown is still running. The first negative value ends it, after
  // OnCountdown has received it too. Clearing the flag makes OnDailyReset run once per countdown.
  if (secondsLeft >= 0) return;
  isCountdownRunning = false;
  OnDailyReset();
}

static int64_t GetNextRequestTime() {
  return Game().Session->ServerTimeToLocalTime(Player().Profile.NextClanCardRequestTimeStamp);
}

void ChatCardRequester::Init(ChatController& chat) {
  chatCntr = &chat;
  const Usr::User& player = Player();
  // Without the feature, no tick handler is added, so nothing touches the hidden button later.
  if (!player.HasFeature(Experimentation::ClanCardRequest)) return chat.RequestCard->Owner()->SetActive(false);
  UiManager::Current()->OnTimerTick.Add<&ChatCardRequester::OnTimeTick>(this);
  canRequestCard = GetNextRequestTime() < TimeUtils::UnixTimeNowMilliseconds();
  EnableRequestCardBtn(canRequestCard);
}

// Also replaces any countdown in the label. If the player has to wait, OnTimeTick writes the
// countdown over this text again.
void ChatCardRequester::EnableRequestCardBtn(bool isEnabled) {
  chatCntr->RequestCard->SetInteractable(isEnabled);
  chatCntr->RequestCard->GreyUnless(isEnabled);
  chatCntr->LblCardRequestTimer->SetText(Lib::Ui::Translate("STR_REQUEST"));
}

void ChatCardRequester::OnTimeTick() {
  // While a request is possible there is nothing to count down, and the label keeps its normal
  // text.
  if (canRequestCard || !chatCntr) return;
  int64_t millisecondsLeft = GetNextRequestTime() - TimeUtils::UnixTimeNowMilliseconds();
  if (millisecondsLeft > 0)
    return chatCntr->LblCardRequestTimer->SetText(TimeUtils::FormatTime(float(millisecondsLeft / 1000)));
  canRequestCard = true;
  EnableRequestCardBtn(true);
}

void ChatCardRequester::OpenCardRequestWindow() {
  if (chatCntr->Clan().Key.empty()) return;
  ClansContentController& clans = *chatCntr->ClansContentController;
  Engine::Instantiate(chatCntr->CardRequestWindowPrefab, clans.PnlClanWindows)
      ->Get<CardRequestController>()
      ->Open(clans, *chatCntr);
}

void ChatCardRequester::RequestCard(const std::string& cardId) {
  // Prevents a second request while this one is running. canRequestCard stays true until the
  // answer arrives, so OnTimeTick returns early and can't enable the button in the meantime.
  EnableRequestCardBtn(false);
  // Shows how long the player has to wait before the next request. If they don't have to wait, for example because the
  // server rejected this request, OnTimeTick enables the button again.
  auto updateButton = IfAlive(this, [this] {
    canRequestCard = false;
    OnTimeTick();
  });
  const auto &onRequested = updateButton, &onRejected = updateButton;
  Player().Actions->Clans->RequestCards(cardId, {onRequested, onRejected});
}

}  // namespace App::Ui
