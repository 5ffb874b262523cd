/*
 * Shows a card offer as a full unit card, with a price that depends on how many copies were
 * bought. The controller puts the offer and the purchase count into the view before the shared
 * card code redraws it, since ShowImage and ShowCost read them there.
 */
#include "shop/shop_card_offer_controller.h"

#include <algorithm>

#include "cards/base_card_content_loader.h"
#include "data/user.h"
#include "shop/shop_helper.h"
#include "ui/game.h"

namespace App::Ui {

using Usr::Data::Offers;

void ShopCardOfferView::ShowImage(const ShopItemData& data) {
  Usr::User& player = Player();
  // The unit card is created once and refilled on later calls, even for another unit.
  if (!card) {
    card = BaseCardContentLoader::CreateCard(BaseCardContentLoader::LoadCardPrefab(), data.ID);
    card->SetDraggable(false);
    card->View->SetParent(CardContainer);
  }
  // Tapping the card has the same effect as tapping its price.
  card->SelectAction = [this](auto&) { BtnBuy->Click(); };
  PaintHighlight(player.Data.Units[data.ID].Rarity);
  const Usr::Data::CardInfo* owned = player.FindCard(data.ID);
  card->NotUpgradable = !owned;
  card->SetOwned(owned);
  BaseCardContentLoader::FillCard(BaseCardContentLoader::CreateUnitInfo(data.ID), *card);
  card->View->ShowLevel(false);
  bool isDoubled = data.IsFreeItem && data.Vip;  // VIPs get twice as many free copies.
  // An amount of 5 appears as "x10" on a VIP's free offer.
  LblName->SetText("x" + std::to_string(isDoubled ? 2 * Offer.Amount : Offer.Amount));
  card->View->ShowNewRibon(!owned);
  card->View->SetToGrayscale(data.IsFreeItem && !data.IsFree);
}

void ShopCardOfferView::ShowCost(const ShopItemData& data) {
  auto showPrice = [&](int price, int basePrice, int discount, int64_t discountEnd, bool isCoins) {
    constexpr int copies = 1;
    bool hasDiscount = ShopHelper::IsDiscountActive(discount, discountEnd);
    // The discounted price is worked out from the base price and the copies already bought; 0
    // stands for no discount.
    int discountPrice = hasDiscount ? Offers::GetPrice(basePrice, AlreadyBought, copies, discount) : 0;
    // The qualifier is needed because this class's ShowCost hides the longer overload in the base
    // class. The callback copies `data`, as it runs after this call.
    ShopCardView::ShowCost(price, discountPrice, discountEnd, isCoins, [this, data] { ShowCost(data); });
  };
  if (data.SC >= 1) {
    showPrice(data.SC, Offer.BaseSCCost, Offer.BaseSCDiscount, data.SCDiscountTimestamp, /*isCoins*/ true);
  } else if (data.HC >= 1) {
    showPrice(data.HC, Offer.BaseHCCost, Offer.BaseHCDiscount, data.HCDiscountTimestamp, /*isCoins*/ false);
  }
}

void ShopCardOfferController::Init(ShopItemData data, const Offers::CardOfferData& offer, int alreadyBought) {
  IsFreeItem = Offers::IsFree(offer);
  OfferView().Offer = offer;
  OfferView().AlreadyBought = alreadyBought;
  ShopCardController::Init(std::move(data));
}

void ShopCardOfferController::Refresh(int alreadyBought) {
  const auto& offers = Player().Profile.Offers.CardOffers;
  auto offer = std::ranges::find(offers, Data.ID, &Offers::CardOfferData::PrototypeId);
  // An offer that is missing from the profile leaves the previous one in place; the count is
  // updated anyway.
  if (offer != offers.end()) OfferView().Offer = *offer;
  OfferView().AlreadyBought = alreadyBought;
  Refresh();
}

void ShopCardOfferController::CheckUserTimedEffects() {
  Data.IsFreeItem = IsFreeItem;
  // Clears what an earlier offer or lock left behind, so that a paid offer doesn't appear free or
  // run a countdown.
  Data.IsFree = false;
  TimeUserEffect.reset();
  if (IsFreeItem) UpdateLock("FreeCardOffer");
}

}  // namespace App::Ui
