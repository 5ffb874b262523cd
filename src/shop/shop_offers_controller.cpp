/*
 * Fills the shelf with the daily card offers from the player's profile and handles buying them.
 * CreateShopItems reuses the card controllers in `items`. `Data.Order` of each card holds the slot
 * of its offer, which can differ from its position in `items`. A click leads to Buy, which sends
 * free cards to CollectFreeCard and others to the confirmation window. Both paths end in a
 * callback that refreshes the card. Buy sets `newUnitBought`, and MarkNewUnit uses it up after the
 * purchase.
 */
#include "shop/shop_offers_controller.h"

#include <algorithm>

#include "common/experimentation.h"
#include "data/user.h"
#include "engine/system/log.h"
#include "net/shop_actions.h"
#include "player/hud_helper.h"
#include "res/sound_manager.h"
#include "shop/shop_helper.h"
#include "shop/shop_offer_confirm_controller.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/card_memory.h"
#include "ui_common/input_lock.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;
using Usr::Data::Offers;
namespace Window = KvUiConfig::Window;

// The handlers look up the card by unit ID when the event arrives, so they still find the right
// one after the shelf was refilled, and ignore units that aren't on it.
void ShopOffersController::Load() {
  DailyShopPanel::Load();
  Player().Events.OnUnitLeveledUp.Add(this, [this](const std::string& unitId) {
    if (auto card = FindCard(unitId)) card->Refresh();
  });
  // Chests from another shelf can contain one of these cards, which is then no longer new.
  Player().Events.OnUnitsAdded.Add(this, [this](const std::vector<std::string>& unitIds) {
    for (const std::string& unitId : unitIds) {
      if (auto card = FindCard(unitId)) card->Refresh();
    }
  });
}

void ShopOffersController::Destroyed() {
  // This includes the hidden surplus cards, which stay in `items`.
  for (const auto& card : items) {
    if (card) card->Destroy();
  }
}

// ---------- Displaying the offers

static int GetPurchaseCount(const Offers& offers, int slot) {
  // The list of purchases can be shorter than the list of offers. With two entries, slot 2 counts
  // as not bought yet.
  return slot < int(offers.CardOfferPurchases.size()) ? offers.CardOfferPurchases[slot] : 0;
}

// `visibleCount` is both the number of cards shown so far and the index of the next one to reuse.
// If the offer in slot 1 is skipped, slot 2 is shown by `items[1]`.
void ShopOffersController::CreateShopItems() {
  const Offers& offers = Player().Profile.Offers;
  size_t visibleCount = 0;
  for (int slot = 0; slot < int(offers.CardOffers.size()); slot++) {
    const Offers::CardOfferData& offer = offers.CardOffers[slot];
    // CreateItemData looks up the unit without a check of its own, so unknown units must be
    // skipped here.
    if (!Player().Data.Units.Find(offer.PrototypeId)) {
      Engine::Log(Engine::Severity::Warning,
                  "The server offers a card that isn't in the game database: \"" + offer.PrototypeId + "\"");
      continue;
    }
    std::string name = Offers::IsFree(offer) ? "FreeOfferCard" : "OfferCard_" + offer.PrototypeId;
    if (visibleCount == items.size()) {
      Ref<ShopCardOfferController> card =
          ShopHelper::CreateCard(ShopOfferCardRes, name)->Get<ShopCardOfferController>();
      // Connected only when the card is created, so reusing it doesn't add a second handler. Buy
      // reads the card's data at the time of the click.
      card->View->BtnBuy->Clicked.Add(this, [this, card] { Buy(*card); });
      view->AddShopCard(*card);
      items.push_back(card);
    }
    Ref<ShopCardOfferController> card = items[visibleCount++];
    // A reused card can be hidden and have the name of an earlier offer.
    card->Owner()->SetActive(true);
    card->Owner()->Name = name;
    card->Init(CreateItemData(slot), offer, GetPurchaseCount(offers, slot));
    card->View->BtnBuy->SetName("Btn_" + name);
  }
  for (; visibleCount < items.size(); visibleCount++) items[visibleCount]->Owner()->SetActive(false);
}

// `slot` must be a valid index into CardOffers, and the offer's unit must be in the game database.
ShopItemData ShopOffersController::CreateItemData(int slot) const {
  const Usr::User& player = Player();
  const Offers& offers = player.Profile.Offers;
  const Offers::CardOfferData& offer = offers.CardOffers[slot];
  int bought = GetPurchaseCount(offers, slot);
  constexpr int copies = 1, discount = 0;
  // The price is for one more copy on top of those already bought.
  auto getNextPrice = [bought](int baseCost) { return Offers::GetPrice(baseCost, bought, copies, discount); };
  const Usr::Data::CardInfo* owned = player.FindCard(offer.PrototypeId);
  bool isDoubled = Offers::IsFree(offer) && player.Profile.Vip;
  // For VIPs, a free offer of 5 copies is named "10x ...". Paid offers keep their amount.
  int amount = isDoubled ? 2 * offer.Amount : offer.Amount;
  ShopItemData data{.ID = offer.PrototypeId,
                    .ShopID = "CardOffer",
                    .Type = ItemType::HERO,
                    .SpriteIcon = offer.PrototypeId,
                    .Order = slot,
                    .HC = getNextPrice(offer.BaseHCCost),
                    .SC = getNextPrice(offer.BaseSCCost),
                    .Vip = player.Profile.Vip};
  // A unit that the player doesn't own is named as if it had one star.
  data.Name = std::to_string(amount) + "x " +
              TextUtils::GetUnitName(player.Data.Units[offer.PrototypeId].Name, owned ? owned->Stars() : 1);
  if (const auto* list = player.Data.StoreItems.Find("CardOffer")) {
    // Slot 0 uses the store item with Order 1. Without a match, the data has no discount times
    // from the store.
    auto item = std::ranges::find(*list, slot + 1, &Db::StoreItem::Order);  // Order is 1-based.
    if (item != list->end()) {
      data.HCDiscountTimestamp = item->HCDiscountTimestamp;
      data.SCDiscountTimestamp = item->SCDiscountTimestamp;
    }
  }
  return data;
}

// Returns null if the unit isn't on the shelf. Hidden cards still hold the data of an earlier
// offer, so they must not match.
Ref<ShopCardOfferController> ShopOffersController::FindCard(const std::string& unitId) const {
  auto found = std::ranges::find_if(
      items, [&](const auto& card) { return card->Data.ID == unitId && card->Owner()->IsActiveSelf(); });
  return found == items.end() ? nullptr : *found;
}

// VIPs get more free copies, unless they have already taken today's card.
void ShopOffersController::OnSubscriptionPurchase() {
  if (!Player().HasFeature(Experimentation::VipSubscription)) return;
  for (const auto& card : items) {
    int slot = card->Data.Order;
    // CreateItemData doesn't check the slot, so a card whose slot is beyond the current offers is
    // left as it is.
    if (!card->Data.IsFree || slot >= int(Player().Profile.Offers.CardOffers.size())) continue;
    card->Data = CreateItemData(slot);
    card->Refresh();
  }
}

// ---------- Buying

void ShopOffersController::Buy(ShopCardOfferController& card) {
  ShopHelper::TrackShopItemClicked(card);
  // This must be checked before the purchase, because afterwards the player owns the unit.
  newUnitBought = !Player().FindCard(card.Data.ID);
  if (card.Data.IsFree) return CollectFreeCard(card);
  ShopOfferConfirmParams params{.Name = card.Data.Name,
                                .Description = Translate("STR_QUESTION_BUY_HERO", {{"heroName", card.Data.Name}}),
                                .ID = card.Data.ID,
                                .SlotId = card.Data.Order,
                                .ShopCard = &card};
  // The window stays open for further copies and can outlive the shelf, so the callback is tied to
  // the lifetime of this controller.
  params.OnBuyCompleted = IfAlive(this, [this](const std::string& id, int alreadyBought, int costSC, int costHC) {
    OnBought(id, alreadyBought, costSC, costHC);
  });
  Context->WindowManager->OpenWindow(Window::ShopOfferConfirmWindow, params);
}

void ShopOffersController::MarkNewUnit(const std::string& unitId) {
  // Resets the flag while reading it, so that a second copy bought in the same window isn't
  // reported as a new unit.
  if (std::exchange(newUnitBought, false)) Data::NewUnitsHelper::CheckForNewUnits({unitId}, {});
}

void ShopOffersController::OnBought(const std::string& offerId, int alreadyBought, int costSC, int costHC) {
  MarkNewUnit(offerId);
  // Looks up the card again, since the shelf may have been refilled while the window was open.
  Ref<ShopCardOfferController> card = FindCard(offerId);
  if (!card) return;
  // These are the prices of the next copy. They are stored before the refresh, so that it can use
  // them.
  card->Data.SC = costSC;
  card->Data.HC = costHC;
  card->Refresh(alreadyBought);
}

// Prepares two ways to get the card, claiming it at once or through the ad window, and leaves the
// choice to ClaimFreeItem. Both report to OnFreeCardClaimed.
void ShopOffersController::CollectFreeCard(ShopCardOfferController& card) {
  auto onClaimed = IfAlive(this, [this, card = Ref(&card)] {
    if (card) OnFreeCardClaimed(*card);
  });
  auto claimNow = [&] {
    Player().Actions->Shop->BuyCardsOffer(card.Data.ID, card.Data.Order, WithInputLock(onClaimed));
  };
  // Copies all it needs, including the card's data, so it doesn't depend on this function's local
  // variables.
  auto offerToDouble = [onClaimed, windows = Context->WindowManager, data = card.Data] {
    ShopOfferConfirmParams params{.Name = data.Name,
                                  .Description = Translate("STR_SHOP_AD_OFFER_DESC"),
                                  .ID = data.ID,
                                  .SlotId = data.Order,
                                  .OnBuyCompleted = onClaimed};
    windows->OpenWindow(Window::ShopWatchAdWindow, params);
  };
  ShopHelper::ClaimFreeItem(Ads::AdPlaces::RV_ShopFreeCard, claimNow, offerToDouble);
}

void ShopOffersController::OnFreeCardClaimed(ShopCardOfferController& card) {
  MarkNewUnit(card.Data.ID);
  Lib::Snd::SoundManager::Current()->PlaySfx("Purchased");
  HudHelper::PlayFlyingText(card.Data.Name, card.Owner()->Position());
  // The claim counts as one purchase, however many copies the offer contains.
  constexpr int claimedCopies = 1;
  card.Refresh(claimedCopies);
  ShopHelper::OnFreeItemClaimed("FreeCardCollected");
}

}  // namespace App::Ui
