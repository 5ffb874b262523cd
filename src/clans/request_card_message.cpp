/*
 * Shows one card request in the clan chat and lets the player donate to it. Set reads what stays
 * fixed for the request and then calls Refresh, which merges the server's donation counts with
 * those already shown and redraws the row. A click on the donate button changes the local counters
 * first and sends the donation afterwards; a rejection takes the change back. The button's state
 * is worked out again by SetBtnDonate after each change to the counters or to the player's card.
 */
#include "clans/request_card_message.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/logging.h"
#include "cards/base_card_content_loader.h"
#include "clans/chat_controller.h"
#include "data/user.h"
#include "framework/rect_extensions.h"
#include "net/clan_actions.h"
#include "net/session.h"
#include "player/hud_helper.h"
#include "ui/game.h"
#include "ui/resource_lists.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/text_utils.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Lib::Ui::Translate;
using Lib::Ui::UiManager;
using Net::Api::Clan;
using Net::Api::ClanChatMessage;

// Set and ShowCard look the card up in Units without checking it again, so a message that fails
// this test must not reach them.
bool RequestCardMessage::CanShow(const ClanChatMessage& message) {
  JsonView card = message.Payload["cardRequested"];
  if (card.IsText() && Player().Data.Units.Contains(card.Text())) return true;
  Dbg::Logging::Get("clans").Warning("Unknown card in a card request: " + message.Payload.Write());
  return false;
}

void RequestCardMessage::Created() {
  using namespace Lib::Ui::Evt;
  // The nickname is text chosen by a player, so tags in it are not interpreted.
  NickTxt->EnableTags(false);
  Player().Events.OnUnitsAdded.Add<&RequestCardMessage::OnUnitsAdded>(this);
  Player().Events.OnUnitLeveledUp.Add<&RequestCardMessage::OnUnitLeveledUp>(this);
  EventDispatcher::Current->ForType(Types::LanguageChanged).Add<&RequestCardMessage::OnLanguageChanged>(this);
}

void RequestCardMessage::Destroyed() {
  // The card is created by the first Refresh, so there is none if the row is destroyed before
  // that.
  if (card) card->Destroy();
}

void RequestCardMessage::Set(const ClanChatMessage& message, const Clan& clan) {
  Id = message.Index;
  isPlayersRequest = message.SenderKey == Game().Session->UserKey();
  cardId = message.Payload["cardRequested"].Text();
  JsonView receiveLimit = message.Payload["receiveLimit"];
  // Without a valid limit the request counts as complete: with 0, CanDonate is false and the bar
  // stays empty.
  cardLimit = receiveLimit.IsNumber() ? receiveLimit.Int() : 0;
  const std::string& rarity = Player().Data.Units[cardId].Rarity;
  // This is a pointer into the player's data, not a copy, so the entry has to stay in place while
  // the row uses it.
  donationDefinition = Player().Data.ClanDonations.Find(rarity);
  RewardTxt->SetText(fmt::format("+{}", donationDefinition ? donationDefinition->RewardSC : 0));
  // The rarity is copied into the handler, while the donated amount is read through `this` and is
  // therefore current at the time of the click.
  BtnInfo->Clicked.Add(this, [this, rarity] {
    ChatCntr->OpenDonationInfo(*BtnInfo->Owner(), rarity, playerDonationAmount, isPlayersRequest);
  });
  ChatCntr->CardDailyDonation.OnDailyReset.Add<&RequestCardMessage::OnDailyReset>(this);
  Refresh(message, clan);
}

void RequestCardMessage::Refresh(const ClanChatMessage& message, const Clan& clan) {
  JsonView closed = message.Payload["closed"];
  isClosed = closed.IsBool() && closed.Bool();
  for (auto [donor, count] : message.Payload["receivedBy"]) {
    if (!count.IsNumber()) continue;
    // Replaces the donor's earlier count instead of adding to it, so receiving the same update
    // twice changes nothing. Donors missing from an update keep their last count.
    donations.Set(std::string(donor), count.Int());
    // If the player has donated twice but the update only knows of one donation, the amount stays
    // at 2. A lower number would let them donate more often than allowed.
    if (donor == Game().Session->UserKey()) playerDonationAmount = std::max(playerDonationAmount, count.Int());
  }
  int totalDonations = 0;
  for (const auto& [donor, count] : donations) totalDonations += count;
  // Keep the higher number, because this update may not contain the player's latest donations yet.
  cardReceived = std::max(cardReceived, totalDonations);
  // Has to come before SetFillBar and SetBtnDonate, which use the owned count and cardMaxed.
  RefreshOwnedCardInfo();
  ShowCard();
  ShowSender(message, clan, *NickTxt);
  SetFillBar();
  SetBtnDonate();
}

// Shows the requested card. If the player has it too, it is shown with their number of stars.
void RequestCardMessage::ShowCard() {
  const Usr::Data::CardInfo* owned = Player().FindCard(cardId);
  // Later refreshes and language changes reuse the card and only fill it again.
  if (!card) {
    card = BaseCardContentLoader::CreateCard(BaseCardContentLoader::LoadCardPrefab(), cardId);
    card->NotUpgradable = true;
    card->SetOwned(false);
    card->SetDraggable(false);
    card->View->SetParent(PnlCard);
  }
  constexpr bool isLocked = false;
  if (owned) BaseCardContentLoader::FillCard(*owned, *card);
  else BaseCardContentLoader::FillCard(Player().Data.Units[cardId], *card, isLocked);
  card->View->ShowLevel(false);
  std::string name = TextUtils::GetUnitName(Player().Data.Units[cardId].Name, owned ? owned->Stars() : 1);
  constexpr int questionCount = 12;  // STR_TALK_ASK_1 to STR_TALK_ASK_12.
  // The question depends only on the message index, so a request keeps its question when it is
  // redrawn. Index 25 gives 25 % 12 + 1 = 2, so STR_TALK_ASK_2.
  QuestionTxt->SetText(Translate(fmt::format("STR_TALK_ASK_{}", Id % questionCount + 1), {{"card", name}}));
}

void RequestCardMessage::RefreshOwnedCardInfo() {
  const Usr::Data::CardInfo* owned = Player().FindCard(cardId);
  // For a card the player doesn't have, the fields keep their values. They start at 0, which
  // FindDonateRestriction reports as not enough cards.
  if (!owned) return;
  ownedCards = owned->Count;
  cardMaxed = owned->Level >= owned->MaxLevel();
  ownedCardsNeeded = cardMaxed ? 0 : owned->CopiesRequired();
}

void RequestCardMessage::ShowOwnedCards() {
  std::string count = cardMaxed ? Translate("STR_MAX") : std::to_string(ownedCards);
  if (!cardMaxed && ownedCardsNeeded > 0) count += fmt::format("/{}", ownedCardsNeeded);
  YouHaveTxt->SetText(Translate("STR_YOU_HAVE") + " " + count);
}

void RequestCardMessage::SetFillBar() {
  ShowOwnedCards();
  CardsCountTxt->SetText(fmt::format("{} / {}", cardReceived, cardLimit));
  // With 3 of 10 cards the bar is filled to 0.3. The check for 0 avoids a division by zero, and
  // the cap covers more cards than requested.
  ImgBarFill->SetFill(cardLimit > 0 ? std::min(float(cardReceived) / float(cardLimit), 1.0f) : 0);
}

// ---------- Donations

bool RequestCardMessage::CanDonate() const { return FindDonateRestriction().empty() && cardReceived < cardLimit; }

std::string RequestCardMessage::FindDonateRestriction() const {
  // The first restriction that applies is the one the player gets to read, so the order of these
  // checks matters.
  if (cardMaxed) return "STR_CLAN_DONATION_MAXED_CARD";
  if (ownedCards < 1) return "STR_CLAN_DONATION_NOT_ENOUGH_CARDS";
  if (!donationDefinition || playerDonationAmount >= donationDefinition->DonationAmount)
    return "STR_CLAN_DONATION_ALREADY_DONATED";
  // Once the countdown has run out, the stored daily counts belong to the previous day and are
  // ignored.
  bool isNewDay = ChatCardDailyDonation::GetCountdown() <= 0;
  const int* donatedToday = Player().Profile.DailyDonations.Find(Player().Data.Units[cardId].Rarity);
  bool isLimitReached = !isNewDay && donatedToday && *donatedToday >= donationDefinition->DailyLimit;
  return isLimitReached ? "STR_CLAN_DONATION_DAILY_LIMIT" : "";
}

void RequestCardMessage::SetBtnDonate() {
  bool isButtonVisible = !isPlayersRequest && !isClosed;
  BtnDonate->Owner()->SetActive(isButtonVisible);
  RewardTxt->Owner()->SetActive(isButtonVisible);
  if (!isButtonVisible) return;
  bool canDonate = CanDonate();
  BtnDonate->SetName(fmt::format("BtnDonate_{}", Id));
  BtnDonate->GreyUnless(canDonate);
  // This method runs many times for the same button. Without clearing, the handlers would pile up,
  // and one click could donate several times or also open an old message.
  BtnDonate->Clicked.Clear();
  if (canDonate) {
    BtnDonate->Clicked.Add<&RequestCardMessage::OnDonateClick>(this);
    return;
  }
  BtnDonate->Clicked.Add(this, [this, textKey = FindDonateRestriction()] {
    // The key is empty if the request is merely full. The button is grey then, and a click does
    // nothing.
    if (textKey.empty()) return;
    std::string rarity = TextUtils::GetUnitRarity(Player().Data.Units[cardId].Rarity);
    UiMessageBox::OpenMessage("", Translate(textKey, {{"rarity", rarity}}));
  });
}

// Shows the donation and its reward immediately, before the server has confirmed them.
void RequestCardMessage::OnDonateClick() {
  // The counters change before the redraw, so that SetBtnDonate already disables the button if
  // this was the last donation allowed.
  playerDonationAmount++;
  cardReceived++;
  ownedCards--;
  SetFillBar();
  SetBtnDonate();
  ChatCntr->UpdateRequestCards(Id, cardId, ownedCards);

  constexpr int coinStep = 0;  // The higher the step, the more coins fly.
  Vector3 position = Kelvar::CenterOf(*BtnDonate->Owner());
  // donationDefinition can't be null here, because this handler is only attached when CanDonate is
  // true.
  HudHelper::EnableManualScUpdate(donationDefinition->RewardSC, coinStep);
  HudHelper::PlayCoinsParticles(coinStep, position);
  HudHelper::PlayFlyingText(fmt::format("+ {}", donationDefinition->RewardSC), position);

  // Called if the donation was rejected, for example because other members have already donated all requested cards.
  auto onOutdated = [this] {
    playerDonationAmount--;
    cardReceived--;
    // Reads the owned count from the player's data again instead of adding 1 to the local one.
    OnOwnCardChange();
    ChatCntr->OnDonationRejected();
  };
  auto onDonated = [] {};  // Everything has already been updated above.
  // The answer may arrive after the row is gone. onOutdated uses `this` and is therefore wrapped
  // in IfAlive; onDonated captures nothing and doesn't need it.
  Player().Actions->Clans->DonateCards(Id, {WithQuietInputLock(onDonated), IfAlive(this, onOutdated)});
}

// ---------- Changes to the player's own card

void RequestCardMessage::UpdateCardsOwned(int count) {
  // Takes over the caller's count without reading the player's data. Whether the card is maxed and
  // how many copies it needs stay as they were.
  ownedCards = count;
  ShowOwnedCards();
  SetBtnDonate();
}

void RequestCardMessage::OnUnitsAdded(const std::vector<std::string>& ids) {
  if (std::ranges::find(ids, cardId) != ids.end()) OnOwnCardChange();
}

void RequestCardMessage::OnUnitLeveledUp(const std::string& id) {
  if (id == cardId) OnOwnCardChange();
}

void RequestCardMessage::OnOwnCardChange() {
  RefreshOwnedCardInfo();
  ShowOwnedCards();
  SetBtnDonate();
}

void RequestCardMessage::OnLanguageChanged(const std::string&) {
  ShowOwnedCards();
  // Besides the card, this translates the question and the card name inside it.
  ShowCard();
}

}  // namespace App::Ui
