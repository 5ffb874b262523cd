/*
 * Fills a window with the owned cards that the player may request from the clan and hands the
 * chosen one to the chat's CardRequester. Open builds the list; after that, a timer tick checks
 * whether epic cards are allowed and adds or removes just those. canRequestEpic keeps the last
 * answer, so the list and the panels switch together when it flips. Choosing a card closes the
 * window.
 */
#include "clans/card_request_controller.h"

#include <algorithm>

#include "base/if_alive.h"
#include "cards/base_card_content_loader.h"
#include "cards/card_utils.h"
#include "clans/chat_controller.h"
#include "data/chest_records.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/core/input.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/time_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;
using Lib::Ui::UiManager;
using Usr::Data::CardInfo;

static constexpr auto Epic = "Epic";

void CardRequestController::Open(ClansContentController& clans, ChatController& chat) {
  ClanWindowController::Open(clans);
  Engine::Input.DebounceCostlyTaps();
  chatController = &chat;
  UiManager::Current()->OnTimerTick.Add<&CardRequestController::OnTimeTick>(this);
  // Must be set before the loop and before the first OnTimeTick, which reacts to a change of this
  // value. Otherwise, OnTimeTick could add the epic cards itself, in front of the sorted list.
  canRequestEpic = ClansUtils::CanRequestEpicCards(chat.Clan());
  ShowEpicTimer(!canRequestEpic);

  std::vector<const CardInfo*> requestableCards;
  for (const auto& [id, info] : Player().Profile.Cards.OwnedCards) {
    const std::string& rarity = info.Definition().Rarity;
    bool canBeRequested = rarity != "Legendary" && rarity != "Ultimate" && (rarity != Epic || canRequestEpic);
    // Cards at their maximum level are left out. UpdateEpicCards repeats this level check, so keep
    // the two in step.
    if (canBeRequested && info.Level < info.MaxLevel()) requestableCards.push_back(&info);
  }
  constexpr bool isRarestFirst = true, addAsFirst = false;
  CardSorter::Sort(requestableCards, CardSorter::RarityComparer2(CardSorter::NameComparer(), isRarestFirst));
  for (const CardInfo* card : requestableCards) CreateCard(*card, addAsFirst);
  // Fills in the countdown at once instead of a tick later.
  OnTimeTick();
}

void CardRequestController::Destroyed() {
  for (const Ref<CardController>& card : cardsList) {
    // Cards that are already gone have become null.
    if (card) card->Destroy();
  }
}

void CardRequestController::CreateCard(const CardInfo& info, bool addAsFirst) {
  Ref<CardController> card = BaseCardContentLoader::CreateCard(BaseCardContentLoader::LoadCardPrefab(), info.Id);
  card->SetDraggable(false);
  card->SetOwned(true);
  card->SelectAction = IfAlive(this, [this](CardController& selected) { OnCardSelect(selected); });
  BaseCardContentLoader::FillCard(info, *card);
  card->Owner()->SetParent(PnlCards);
  card->Owner()->SetLocalScale(1);
  if (addAsFirst) card->Owner()->SetSiblingIndex(0);
  // Keeps the list in the same order as the children of PnlCards. Adding A and then B as first
  // leaves B before A.
  cardsList.insert(addAsFirst ? cardsList.begin() : cardsList.end(), card);
}

void CardRequestController::OnTimeTick() {
  if (!chatController) return Close();  // The chat is gone because the player has been removed from the clan.
  const Net::Api::Clan& clan = chatController->Clan();
  bool couldRequestEpic = canRequestEpic;
  canRequestEpic = ClansUtils::CanRequestEpicCards(clan);
  if (canRequestEpic != couldRequestEpic) UpdateEpicCards();
  if (canRequestEpic) return;
  // Epic cards can only be requested shortly before the clan chest ends.
  int64_t epicStartTime = clan.ClanChest.EndTime - Player().Data.Globals.ClanEpicCardRequestDuration * int64_t(1000);
  // EndTime is in milliseconds, the duration in seconds. With a duration of 86,400, epic cards
  // open 86,400,000 ms before EndTime. At 90,500 ms before that moment, the division below gives
  // 90 seconds.
  int64_t millisecondsLeft = epicStartTime - TimeUtils::UnixTimeNowMilliseconds();
  PnlEpicTimer->SetActive(millisecondsLeft > 0);  // Negative between clan chests.
  LblEpicTimer->SetText(
      Translate("STR_REQUEST_EPIC_LATER", {{"time", TimeUtils::FormatTime(float(millisecondsLeft / 1000))}}));
}

void CardRequestController::UpdateEpicCards() {
  ShowEpicTimer(!canRequestEpic);
  if (canRequestEpic) {
    constexpr bool addAsFirst = true;
    for (const auto& [id, info] : Player().Profile.Cards.OwnedCards) {
      if (info.Definition().Rarity == Epic && info.Level < info.MaxLevel()) CreateCard(info, addAsFirst);
    }
    // The new cards push the other cards aside, so the next tap might hit the wrong card.
    Engine::Input.DebounceCostlyTaps();
    return;
  }
  auto isEpic = [](const Ref<CardController>& card) {
    return card->Definition() && card->Definition()->Rarity == Epic;
  };
  // Destroys first and erases afterwards, because erasing inside the loop would invalidate its
  // iterator.
  for (const Ref<CardController>& card : cardsList) {
    if (isEpic(card)) card->Destroy();
  }
  std::erase_if(cardsList, isEpic);
}

void CardRequestController::ShowEpicTimer(bool show) {
  PnlEpicTimer->SetActive(show);
  PnlEpic->SetActive(!show);
  auto showAmount = [](const Ref<Engine::Label>& label, const char* textKey, const char* rarity) {
    // A rarity without a donation definition shows an amount of 0.
    const Db::ClanDonationDefinition* definition = Player().Data.ClanDonations.Find(rarity);
    label->SetText(Translate(textKey, {{"value", std::to_string(definition ? definition->RequestAmount : 0)}}));
  };
  showAmount(LblCommon, "STR_REQUEST_COMMON", "Common");
  showAmount(LblRare, "STR_REQUEST_RARE", "Rare");
  // LblEpic is visible while epic cards can be requested, and LblEpic2 during the countdown beforehand.
  showAmount(LblEpic, "STR_REQUEST_EPIC", Epic);
  showAmount(LblEpic2, "STR_REQUEST_EPIC", Epic);
}

void CardRequestController::OnCardSelect(CardController& card) {
  // Ignore further taps: only one card can be requested.
  for (const Ref<CardController>& listedCard : cardsList) listedCard->SelectAction = nullptr;
  // If the chat has gone while the window was open, the choice is dropped and the window just
  // closes.
  if (chatController) chatController->CardRequester.RequestCard(card.Id());
  Close();
}

}  // namespace App::Ui
