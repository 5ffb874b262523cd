/*
 * Runs the window that confirms a shop offer and lets the player buy copies of a card one after
 * another. `Init` stores the offer, then `CalculateCosts` reads the player's profile, remembers
 * the price of the next copy and passes it to the view. `Buy` checks that price, shows the result
 * of the purchase at once and sends the request. When the server has confirmed, `OnBought`
 * recalculates everything from the profile. `cost`, `discountCost` and `hasDiscount` therefore
 * always belong to the copy whose price is on the button.
 */
#include "shop/shop_offer_confirm_controller.h"

#include <algorithm>

#include "base/text.h"
#include "cards/base_card_content_loader.h"
#include "data/user.h"
#include "engine/core/input.h"
#include "engine/core/tween.h"
#include "net/shop_actions.h"
#include "player/hud_helper.h"
#include "res/sound_manager.h"
#include "shop/shop_helper.h"
#include "ui/game.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/text_utils.h"
#include "ui_common/ui_message_box.h"
#include "ui_common/ui_utils.h"
#include "ui_common/window_closer.h"

namespace App::Ui {

using Usr::Data::CardInfo;
using Usr::Data::Offers;

// ---------- ShopOfferConfirmView

void ShopOfferConfirmView::SetRarity(const std::string& cardId) {
  const Db::UnitDefinition* unit = Player().Data.Units.Find(cardId);
  // An ID that isn't a unit, such as that of the free coins, leaves the title and colors
  // unchanged.
  if (!unit) return;
  LblTitle->SetText(TextUtils::GetUnitRarity(unit->Rarity));
  if (Colors) Colors->Show(unit->Rarity);
}

void ShopOfferConfirmView::SetSoftCost(int price, int discountPrice, int64_t discountEnd) {
  SetCost(price, discountPrice, discountEnd, ImgCoin);
}
void ShopOfferConfirmView::SetHardCost(int price, int discountPrice, int64_t discountEnd) {
  SetCost(price, discountPrice, discountEnd, ImgGem);
}

void ShopOfferConfirmView::SetCost(int price, int discountPrice, int64_t discountEnd, Ref<const Engine::Sprite> icon) {
  // With a price of 1000 and an active discount price of 800, 1000 is crossed out and 800 appears
  // in `DiscountCntr`.
  bool hasDiscount = ShopHelper::IsDiscountActive(discountPrice, discountEnd);
  std::string text = TextUtils::GetNumberWithSpacing(price);
  ImgCostIcon->SetSprite(icon);
  LblCost->SetText(hasDiscount ? TextUtils::StrikeThrough(text) : text);
  DiscountCntr->Owner()->SetActive(hasDiscount);
  // The callback repeats this call with the same arguments. Once `discountEnd` has passed,
  // `hasDiscount` becomes false, which restores the plain price and hides the discount.
  if (hasDiscount)
    DiscountCntr->Init(discountPrice, icon, discountEnd,
                       [=, this] { SetCost(price, discountPrice, discountEnd, icon); });
}

// Briefly enlarges the price, which is the only sign that the button now buys another copy.
void ShopOfferConfirmView::HighlightCost() {
  Ref<Engine::Object> price = LblCost->Owner();
  // Stops the animation of a previous purchase, which would otherwise keep changing the scale.
  Engine::StopTweens(*price);
  price->SetLocalScale(1.3f);
  Engine::ScaleTo(price, {1, 1, 1}, 0.4f)->Delay(0.4f).With(Engine::Ease::InOutCubic);
}

// ---------- ShopOfferConfirmController

void ShopOfferConfirmController::Created() {
  WindowController::Created();
  offerView = Get<ShopOfferConfirmView>();
  // Each acquired HUD is released again when the window has closed, so keep these two handlers
  // paired.
  offerView->OpenStart.Add(this, [](auto&) { UiUtils::AcquireHud(); });
  offerView->CloseFinished.Add(this, [](auto&) {
    constexpr bool toBaseLayer = false;  // Keeps the HUD in front of windows that are still open.
    UiUtils::ReleaseHud(toBaseLayer);
  });
  // Some windows that use this controller have no buy button, so the buttons are optional.
  if (offerView->BtnBuy) offerView->BtnBuy->Clicked.Add(this, [this] { Buy(); });
  if (offerView->BtnBack) offerView->BtnBack->Clicked.Add(this, [this] { Close(); });
  // The player can level up the unit while this window is open, for example from the details that
  // a tap on the card opens.
  Player().Events.OnUnitLeveledUp.Add(this, [this](const auto&) {
    if (unitCard) RefreshCard(*unitCard);
  });
}

void ShopOfferConfirmController::Init(const std::any& param) {
  // Throws `std::bad_any_cast` if the caller passes another type.
  data = std::any_cast<ShopOfferConfirmParams>(param);
  CloseWhenExpired(
      *this, [this] { return IsOfferAvailable(); }, "STR_MISSED_OFFER");
  offerView->LblDescription->SetText(data.Description);
  offerView->SetRarity(data.ID);
  // Hidden until `PlayOnBoughtEffect` restarts it.
  if (offerView->StarsParticles) offerView->StarsParticles->SetActive(false);
  if (!offerView->BtnBuy) return;  // The rest only applies to the window that sells cards.
  CalculateCosts(0);               // Shows the price of the next copy.
  CreateUnitCard(offerView->PnlCard);
  lightrays = ShopHelper::AddCardLightrays(offerView->PnlCard, 0.7f);
}

// Card offers change every day, so the card in this window may no longer be on sale. Anything that isn't a card (the
// free coins) is always available.
bool ShopOfferConfirmController::IsOfferAvailable() const {
  if (!Player().Data.Units.Contains(data.ID)) return true;
  const auto& offers = Player().Profile.Offers.CardOffers;
  // A negative slot turns into a huge number here, so the range check below rejects it as well.
  auto slot = size_t(data.SlotId);
  // The slot alone isn't enough, because after a change of offers it can hold a different card.
  return slot < offers.size() && offers[slot].PrototypeId == data.ID;
}

CardInfo ShopOfferConfirmController::UnitInfo() const { return BaseCardContentLoader::CreateUnitInfo(data.ID); }

Ref<CardController> ShopOfferConfirmController::CreateUnitCard(const Ref<Engine::Object>& parent) {
  Ref<CardController> card = BaseCardContentLoader::CreateCard(BaseCardContentLoader::LoadCardPrefab(), data.ID);
  // Only the first card is remembered. `Buy`, `RefreshCard` after a level-up and the bump effect
  // work on that one, while later cards are just returned to the caller.
  if (!unitCard) unitCard = card;
  card->SetDraggable(false);
  card->SelectAction = [](CardController& tappedCard) { tappedCard.ShowDetail(false); };
  RefreshCard(*card);
  card->View->SetParent(parent);
  return card;
}

void ShopOfferConfirmController::RefreshCard(CardController& card) {
  bool isOwned = Player().FindCard(data.ID);
  card.NotUpgradable = !isOwned;  // Players who don't own the card have no copies to count.
  card.SetOwned(isOwned);
  BaseCardContentLoader::FillCard(UnitInfo(), card);
  card.View->ShowNewRibon(!isOwned);
}

void ShopOfferConfirmController::PlayOnBoughtEffect() {
  Lib::Snd::SoundManager::Current()->PlaySfx("Purchased");
  ShopHelper::Restart(lightrays);
  ShopHelper::Restart(offerView->StarsParticles);
  if (unitCard) ShopHelper::Bump(unitCard->Owner());
}

void ShopOfferConfirmController::Close() { Context->WindowManager->CloseWindow(Name()); }

// ---------- Buying

int ShopOfferConfirmController::CalculateCosts(int extraCopies) {
  // Calculates the price of the next copy, as if `extraCopies` more had been bought than the
  // profile says. Returns the resulting number of bought copies. If the card is no longer on
  // offer, the costs and the view stay as they were.
  const Offers& offers = Player().Profile.Offers;
  auto offer = std::ranges::find(offers.CardOffers, data.ID, &Offers::CardOfferData::PrototypeId);
  if (offer == offers.CardOffers.end()) return extraCopies;
  size_t index = offer - offers.CardOffers.begin();
  // The list of purchases can be shorter than the list of offers. A missing entry means that
  // nothing has been bought.
  int boughtBefore = index < offers.CardOfferPurchases.size() ? offers.CardOfferPurchases[index] : 0;
  // With 2 copies in the profile, `extraCopies` = 0 gives the price of the third copy and 1 gives
  // that of the fourth.
  int bought = boughtBefore + extraCopies;  // Each copy costs more than the one before it.
  constexpr int copies = 1;
  auto getPrice = [bought](int base, int discount) { return Offers::GetPrice(base, bought, copies, discount); };
  int coins = getPrice(offer->BaseSCCost, 0), gems = getPrice(offer->BaseHCCost, 0);
  // 0 stands for no discount, which `SetCost` recognizes through `IsDiscountActive`.
  int discountCoins = offer->BaseSCDiscount >= 1 ? getPrice(offer->BaseSCCost, offer->BaseSCDiscount) : 0;
  int discountGems = offer->BaseHCDiscount >= 1 ? getPrice(offer->BaseHCCost, offer->BaseHCDiscount) : 0;
  hasDiscount = discountCoins > 0 || discountGems > 0;
  if (discountCoins > 0) discountCost = {.Soft = discountCoins};
  if (discountGems > 0) discountCost = {.Hard = discountGems};
  // Without a shop card the timestamps are 0, so a discount is shown without an end.
  ShopItemData item = data.ShopCard ? data.ShopCard->Data : ShopItemData();
  if (coins > 0) {
    cost = {.Soft = coins};
    offerView->SetSoftCost(coins, discountCoins, item.SCDiscountTimestamp);
  }
  // If an offer had both prices, gems would win, because this block overwrites `cost` and the
  // view.
  if (gems > 0) {
    cost = {.Hard = gems};
    offerView->SetHardCost(gems, discountGems, item.HCDiscountTimestamp);
  }
  return bought;
}

void ShopOfferConfirmController::Buy() {
  // Check this before `CalculateCosts(1)`, which replaces the costs with those of the following
  // copy.
  if (!Player().CanPay(hasDiscount ? discountCost : cost)) {
    // Opens the shelf that sells the currency the player is short of.
    const char* shelf = cost.Hard < 1 ? "CoinsShopCategory" : "GemsShopCategory";
    return UiMessageBox::OpenNotEnoughResources(cost, [windows = Context->WindowManager, name = Name(), shelf] {
      windows->CloseWindow(name);
      HudHelper::OpenShop(shelf);
    });
  }
  // Keeps the window open while the request is running. `OnBought` enables the button again, and
  // the failure callback closes the window.
  offerView->BtnBack->SetInteractable(false);
  CardInfo info = UnitInfo();
  CalculateCosts(1);  // Show the new price without waiting for the server.
  // Counts the new copy in advance: 4 copies are shown as 5. Skipped for cards the player doesn't
  // own yet and for those at the maximum level, and `OnBought` later refreshes the card in either
  // case.
  if (Player().FindCard(data.ID) && info.Level < info.MaxLevel())
    unitCard->SetCardCounter(info.Count + 1, info.CopiesRequired());
  PlayOnBoughtEffect();
  offerView->HighlightCost();
  Engine::Input.DebounceTaps(0.3f);  // Treat a double tap as one purchase, because the next copy costs more.
  Player().Actions->Shop->BuyCardsOffer(data.ID, data.SlotId,
                                        {WithQuietInputLock(this, [this] { OnBought(); }), MakeCloseCallback(*this)});
}

void ShopOfferConfirmController::OnBought() {
  // Passing 0 keeps the copy from being counted twice, now that `Buy` no longer has to anticipate
  // it.
  int bought = CalculateCosts(0);  // The profile already includes the new copy.
  RefreshCard(*unitCard);
  // The caller receives the number of copies bought so far and the undiscounted price of the next
  // one, not the price just paid.
  if (data.OnBuyCompleted) data.OnBuyCompleted(data.ID, bought, cost.Soft, cost.Hard);
  offerView->BtnBack->SetInteractable(true);
}

}  // namespace App::Ui
