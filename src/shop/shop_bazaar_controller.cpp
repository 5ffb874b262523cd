/*
 * Fills the bazaar shelf with a card for each offer in the player's profile and plays out what
 * happens when one is tapped. The shelf keeps its cards and refills them by position, so a card is
 * created and connected once while its data can change. A tap leads to Purchase, which shows an ad
 * for a free offer or checks the price of a paid one, and then to ShowReward, which opens a chest
 * window with the item.
 */
#include "shop/shop_bazaar_controller.h"

#include "base/if_alive.h"
#include "data/user.h"
#include "player/hud_helper.h"
#include "res/async_resource_factory.h"
#include "shop/shop_helper.h"
#include "ui/game.h"
#include "ui_common/card_memory.h"
#include "ui_common/chest_params.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Usr::Data::BazzarOffers;

// Shows a unit's portrait. The image object is named after the unit, so that the same portrait isn't loaded twice, and
// a portrait that arrives after the card has switched to another unit is ignored.
void ShopCardBazzarView::ShowImage(const ShopItemData& data) {
  if (data.Type != ItemType::HERO) return ShopCardView::ShowImage(data);
  const Lib::Ui::UiContext& context = Game();
  const Db::UnitDefinition* unit = Player().Data.Units.Find(data.ID);
  if (!unit || ImgIcon->Owner()->Name == data.ID) return;
  ImgIcon->Owner()->Name = data.ID;
  auto showPortrait = [image = ImgIcon, id = data.ID](const auto& portrait) {
    if (image && image->Owner()->Name == id) image->SetSprite(portrait);
  };
  constexpr int stars = 1;
  constexpr bool isSquare = true;
  Engine::Run(context.AsyncFactory,
              context.AsyncFactory->GetCardPortrait(unit->PrototypeId, stars, showPortrait, ImgIcon, isSquare));
}

// The fields must be set before the base Init, because that calls Refresh, which already reads
// IsFreeItem and AlreadyBought.
void ShopCardBazzarController::Init(ShopItemData data, const BazzarOffers::OfferData& offer, int alreadyBought) {
  Offer = offer;
  AlreadyBought = alreadyBought;
  IsFreeItem = BazzarOffers::IsFree(offer);
  ShopCardController::Init(std::move(data));
}

// The base class marks free items as collected but skips paid ones, so these are handled here:
// after one purchase, AlreadyBought is 1 and the card is closed.
void ShopCardBazzarController::Refresh() {
  ShopCardController::Refresh();
  bool isFreeItemTaken = IsFreeItem && !Data.IsFree;
  View->SetIsCollected(AlreadyBought > 0 || isFreeItemTaken);
}

// Replaces the base class's lookup by item ID with the flag from Init. Today's card offers use the
// same lock type, so a free card taken there makes the free offer here unavailable, too.
void ShopCardBazzarController::CheckUserTimedEffects() {
  Data.IsFreeItem = IsFreeItem;
  if (IsFreeItem) UpdateLock("FreeCardOffer");
}

// The server doesn't support the bazaar yet, so the player sees the reward but neither pays nor receives anything.
void ShopCardBazzarController::Purchase() {
  if (IsFreeItem)
    return AdHelper::ShowRewardedVideo(Ads::AdPlaces::RV_ShopFreeCard, IfAlive(this, [this] { ShowReward(); }));
  Db::Cost cost{.Soft = Data.SC, .Hard = Data.HC};
  if (!Player().CanPay(cost)) {
    // A cost of 0 gems and 500 coins leads to the coins shelf; a cost that includes gems leads to
    // the gems shelf.
    return UiMessageBox::OpenNotEnoughResources(
        cost, [shelf = cost.Hard < 1 ? "CoinsShopCategory" : "GemsShopCategory"] { HudHelper::OpenShop(shelf); });
  }
  App::Ui::Data::UserSnapshot::Save();  // ShowReward uses it to find out whether the card is new.
  ShowReward();
}

void ShopCardBazzarController::ShowReward() {
  Db::Reward reward;
  if (Data.Type == ItemType::HERO) reward.Units.Set(Offer.OfferID, Offer.Amount);
  if (Data.Type == ItemType::GEM) reward.Hard = Offer.Amount;
  if (Data.Type == ItemType::COIN) reward.Soft = Offer.Amount;
  if (!reward.HasReward()) return;
  ChestParams params;
  if (Data.Type == ItemType::HERO)
    App::Ui::Data::NewUnitsHelper::CheckForNewUnits({Offer.OfferID}, params.UserStatusData.OwnedUnits);
  constexpr int chestStars = 1;
  UiMessageBox::OpenNewChestWindow(reward, "golden", chestStars, params);
}

void ShopBazaarController::CreateShopItems() {
  const BazzarOffers& offers = Player().Profile.BazzarOffers;
  for (size_t i = 0; i < offers.Offers.size(); i++) {
    const BazzarOffers::OfferData& offer = offers.Offers[i];
    auto type = static_cast<ItemType>(offer.OfferType);
    std::string name = "BazzarCard_" + std::string(NameOf(type));
    if (i == items.size()) {
      Ref<ShopCardBazzarController> card =
          ShopHelper::CreateCard(ShopBazzarCardRes, name)->Get<ShopCardBazzarController>();
      // Connected once per card; doing this on each refill would run Purchase several times per
      // tap.
      card->View->BtnBuy->Clicked.Add(this, [card] { card->Purchase(); });
      view->AddShopCard(*card);
      items.push_back(card);
    }
    ShopItemData data{.ID = offer.OfferID,
                      .Type = type,
                      .Name = std::to_string(offer.Amount),
                      .SpriteIcon = type == ItemType::GEM ? "shop_gems_free" : "shop_coins_free",
                      .Order = int(i),
                      .HC = offer.HCCost,
                      .SC = offer.SCCost,
                      .Vip = Player().Profile.Vip};
    items[i]->Owner()->Name = name;
    // There can be fewer purchase counts than offers: with five offers and three counts, the last
    // two cards get 0.
    items[i]->Init(data, offer, i < offers.OfferPurchases.size() ? offers.OfferPurchases[i] : 0);
    // Init has just named the button after the offer's ID, so this name has to be set afterwards.
    items[i]->View->BtnBuy->SetName("Btn_" + name);
  }
}

void ShopBazaarController::Destroyed() {
  for (const auto& card : items) {
    if (card) card->Destroy();
  }
}

}  // namespace App::Ui
