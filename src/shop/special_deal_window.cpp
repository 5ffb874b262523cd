/*
 * Runs the special deal window from the first display to a purchase, a refusal or the end of the
 * offer. Init stores the parameters, shows the price and starts loading the pack's content; if a
 * store offer comes without its product, the buttons wait for the store's answer. Buy then
 * branches into in-game currency or a store payment, and both end in OnBought. Several callbacks
 * arrive late, so they check that the window still exists or still shows the same offer. The flags
 * isOpen, buyInProcess and isRequestingProducts decide which ticks and answers still count.
 */
#include "shop/special_deal_window.h"

#include "data/user.h"
#include "engine/canvas/rectangle.h"
#include "engine/core/coroutine.h"
#include "engine/core/frame_time.h"
#include "engine/core/input.h"
#include "net/shop_actions.h"
#include "player/hud_helper.h"
#include "res/async_resource_factory.h"
#include "services/analytics_manager.h"
#include "shop/shop_pack_view.h"
#include "shop/special_packs_purchaser.h"
#include "shop/store_button.h"
#include "ui/game.h"
#include "ui/ui_manager.h"
#include "ui_common/card_memory.h"
#include "ui_common/input_lock.h"
#include "ui_common/text_utils.h"
#include "ui_common/time_utils.h"
#include "ui_common/ui_message_box.h"
#include "ui_common/window_closer.h"

namespace App::Ui {

constexpr auto StoreTimeoutCall = "store";

void ShopSpecialDealController::Created() {
  WindowController::Created();
  BtnBuy->Clicked.Add<&ShopSpecialDealController::Buy>(this);
  BtnRefuse->Clicked.Add<&ShopSpecialDealController::OnRefuse>(this);
  // Starts the tap protection as soon as the window begins to open, with a visible time of about
  // 0, rather than at the first tap.
  View->OpenStart.Add(this, [this](Lib::Ui::Window&) {
    shownSince = Engine::Time.UnscaledNow;
    IgnoreAccidentalTaps();
  });
  Lib::Ui::UiManager::Current()->OnTimerTick.Add<&ShopSpecialDealController::OnTimeTick>(this);
}

void ShopSpecialDealController::Init(const std::any& param) {
  params = std::any_cast<SpecialDealParams>(param);
  product = params.IapProduct;
  isOpen = true;
  buyInProcess = false;
  bool hasEnd = params.OfferMessage->LastsUntil != -1;
  LblTimer->Owner()->Parent()->SetActive(hasEnd);
  EnableButtons(true);
  // While a store payment is running, the offer counts as available even if its message has
  // already left the inbox. Otherwise, the window could close in the middle of the payment.
  auto isAvailable = [this, &inbox = Player().Profile.Inbox] {
    return buyInProcess || inbox.Messages.contains(params.OfferMessage->Id);
  };
  // An earlier payment that arrives late also ends the offer. No message is necessary then, because the player is
  // thanked for the purchase anyway.
  CloseWhenExpired(*this, isAvailable, "");
  ShowPrice();
  if (params.OfferMessage->IsIAP() && !product) RequestProducts();
  CreateOffer();
  OnTimeTick();
  AnalyticsManager& analytics = AnalyticsManager::Instance();
  analytics.Track(AnalyticsEvent::offer_show, GetAnalyticsData());
  Json impression = Json::Object({{"interaction_type", "impression"}});
  impression.Merge(GetAnalyticsData());
  analytics.Track(AnalyticsEvent::offer_interaction, std::move(impression));
}

Json ShopSpecialDealController::GetAnalyticsData() const {
  return Json::Object({{"offer_name", params.OfferMessage->Name}, {"location", NameOf(params.Location)}});
}

void ShopSpecialDealController::ShowPrice() {
  const Usr::Data::ShopOfferMessage& offer = *params.OfferMessage;
  // A gem price takes precedence: with PriceHard 50 the label shows 50 and the gem icon, whatever
  // PriceSoft is. Coins are used only if PriceHard is below 1.
  bool isGems = offer.PriceHard >= 1;
  LblInGamePrice->Owner()->Parent()->SetActive(offer.IsInGamePurchase());
  LblLocalizedPrice->Owner()->SetActive(!offer.IsInGamePurchase());
  LblInGamePrice->SetText(TextUtils::GetNumberWithSpacing(isGems ? offer.PriceHard : offer.PriceSoft));
  ImgCostIcon->SetSprite(isGems ? ImgGem : ImgCoin);
  // The dots stay until the store answers and onResponse calls ShowPrice again.
  LblLocalizedPrice->SetText(product ? product->LocalizedPrice : "...");
  if (product) BtnBuy->Owner()->GetOrAdd<StoreButton>()->SetProduct(product->ProductId, LblLocalizedPrice);
}

void ShopSpecialDealController::EnableButtons(bool isEnabled) {
  // A store offer without a product can't be bought, so BtnBuy stays disabled even if `isEnabled`
  // is true. This also covers a store answer that doesn't contain the product; the player can then
  // only refuse.
  BtnBuy->SetInteractable(isEnabled && (product || !params.OfferMessage->IsIAP()));
  BtnRefuse->SetInteractable(isEnabled);
  BtnRefuse->BackKeyClick = isEnabled;
}

// Requests the price from the store. Called if it isn't known yet, for example if the window opens automatically.
void ShopSpecialDealController::RequestProducts() {
  isRequestingProducts = true;
  EnableButtons(false);
  // Serves both as the timeout and as the store's failure callback. Whichever outcome comes first
  // clears isRequestingProducts, so the later ones do nothing.
  auto giveUp = IfAlive(this, [this] {
    if (isRequestingProducts) Close();
  });
  Engine::CallLater(this, StoreTimeout, giveUp, StoreTimeoutCall);
  auto onResponse = IfAlive(this, [this] {
    // Clears the flag and tests its old value in one step. An answer that comes after Close is
    // ignored here.
    if (!std::exchange(isRequestingProducts, false)) return;
    Engine::CancelCalls(*this, StoreTimeoutCall);
    if (const auto* found = Context->IapController->GetProduct(*params.OfferMessage)) product = *found;
    ShowPrice();
    EnableButtons(true);
  });
  Context->IapController->GetIapProducts(onResponse, giveUp);
}

void ShopSpecialDealController::CreateOffer() {
  if (NetLoading) NetLoading->SetActive(true);
  for (const Ref<Engine::Object>& oldOffer : ContentParent->Children()) oldOffer->Destroy();
  // Loading is asynchronous, so the window may be gone or may show another offer when the object
  // arrives. The captured offer is compared with the current one, and an outdated object is
  // destroyed because nothing else here would take it over.
  auto showOffer = [self = Ref(this), offer = params.OfferMessage](const Ref<Engine::Object>& object) {
    if (!self || self->params.OfferMessage != offer) {
      if (object) object->Destroy();
      return;
    }
    if (!object) return self->OnRefuse();  // The offer can't be shown. Close the window.
    object->SetParent(self->ContentParent, Engine::KeepTransform::Local);
    object->Get<Engine::Rectangle>()->Fill();
    auto onLoaded = [self] {
      if (self && self->NetLoading) self->NetLoading->SetActive(false);
    };
    auto onFailed = [self] {
      if (self) self->Close();
    };
    constexpr bool showPrice = false;  // The price is shown on the window's own button.
    if (auto view = object->Get<ShopPackViewData>()) view->Init(*offer, "", onLoaded, onFailed, showPrice);
  };
  Context->AsyncFactory->GetShopOffer(params.OfferMessage->PrefabName, showOffer);
}

void ShopSpecialDealController::OnTimeTick() {
  if (!isOpen || params.OfferMessage->LastsUntil == -1) return;  // -1 means that the offer never ends.
  // LastsUntil is in milliseconds, but the clock is in seconds. For example, 1700000090500 becomes
  // 1700000090, which leaves 90 seconds if it is now 1700000000.
  int64_t secondsLeft = params.OfferMessage->LastsUntil / 1000 - TimeUtils::UnixTimeNow();
  LblTimer->SetText(TimeUtils::FormatTime(float(std::max<int64_t>(secondsLeft, 0))));
  // During a store payment the timer stays at 0 and the window remains open. If the payment fails,
  // onFailed clears buyInProcess and the next tick refuses the offer.
  if (secondsLeft <= 0 && !buyInProcess) OnRefuse();
}

// When the window opens automatically, the player may be tapping something behind it, and keep tapping. Ignores these
// accidental taps, even if the player taps slowly.
void ShopSpecialDealController::IgnoreAccidentalTaps() {
  constexpr float reactionTime = 0.7f, minPause = 1.2f, maxDuration = 2.5f;
  auto visibleDuration = float(Engine::Time.UnscaledNow - shownSince);
  // Only windows shown at the Game location are protected. A tap after 0.3 seconds is below 0.7,
  // so it counts as accidental, and DebounceTaps gets the remaining 2.5 - 0.3 = 2.2 seconds. A tap
  // registered after 0.9 seconds sets the flag back to false, and Buy accepts it.
  isAccidentalTap = params.Location == SpecialDealParams::DisplayLocations::Game && visibleDuration < reactionTime;
  if (isAccidentalTap) Engine::Input.DebounceTaps(maxDuration - visibleDuration, minPause);
}

// Checks every tap, because a tap may miss the button while the window is still growing.
void ShopSpecialDealController::Frame() {
  if (Engine::Input.WasPressed()) IgnoreAccidentalTaps();
}

void ShopSpecialDealController::Buy() {
  const Usr::Data::ShopOfferMessage& offer = *params.OfferMessage;
  // Close clears isOpen, so a click that still arrives afterwards buys nothing.
  if (!isOpen || isAccidentalTap) return;
  if (!offer.IsIAP()) BuyInGame({.Soft = offer.PriceSoft, .Hard = offer.PriceHard});
  else if (product) BuyInStore();
}

void ShopSpecialDealController::BuyInGame(const Db::Cost& cost) {
  // Without enough currency, nothing is sent to the server. The callback refuses this offer first
  // and then opens the shop at gems if the cost includes any, otherwise at coins.
  if (!Player().CanPay(cost)) {
    return UiMessageBox::OpenNotEnoughResources(cost, [self = Ref(this), cost] {
      if (self) self->OnRefuse();
      HudHelper::OpenShop(cost.Hard < 1 ? "CoinsShopCategory" : "GemsShopCategory");
    });
  }
  // Must come before BuyOffer: onBought reads this snapshot to tell which units are new and to
  // pass on the player's earlier state.
  Data::UserSnapshot::Save();
  // Holds the offer itself and checks `self` only at the end, so the reward is still presented if
  // the window has gone in the meantime.
  auto onBought = [self = Ref(this), offer = params.OfferMessage](const Net::Api::BuyOfferResponse& response) {
    Data::UserStatusData snapshot = Data::UserSnapshot::GetUserData();
    std::vector<std::string> units;
    for (const auto& [id, count] : response.Reward.Units) units.push_back(id);
    Data::NewUnitsHelper::CheckForNewUnits(units, snapshot.OwnedUnits);
    constexpr bool showConfirmation = true;
    SpecialPacksPurchaser::ProcessReward(*offer, response.Reward, snapshot, showConfirmation);
    if (self) self->OnBought();
  };
  Player().Actions->Shop->BuyOffer(params.OfferMessage->Key, {WithInputLock(onBought), MakeCloseCallback(*this)});
}

void ShopSpecialDealController::BuyInStore() {
  // Set before the store is called, so that neither the timer nor the expiry check closes the
  // window while the player pays. Success doesn't reset it; the next Init does.
  buyInProcess = true;
  // Init may have switched to another offer before the store answers. The comparison keeps an old
  // payment from completing or unlocking the new offer.
  auto onBought = [this, offer = params.OfferMessage] {
    if (params.OfferMessage == offer) OnBought();
  };
  auto onFailed = [this, offer = params.OfferMessage] {
    if (params.OfferMessage == offer) buyInProcess = false;
  };
  Context->IapController->Buy(product->ProductId, IfAlive(this, onBought), IfAlive(this, onFailed));
}

void ShopSpecialDealController::OnBought() {
  Json eventData = GetAnalyticsData();
  eventData.Set("source", params.IapProduct ? "shop" : "popup");  // Only the shop passes the product.
  AnalyticsManager::Instance().Track(AnalyticsEvent::offer_buy, std::move(eventData));
  // Empties the stored callback before calling it, so that it runs at most once per Init. OnRefuse
  // does the same with its own callback.
  if (auto onBought = std::exchange(params.OnBought, {})) onBought();
  Close();
}

void ShopSpecialDealController::OnRefuse() {
  if (auto onRefuse = std::exchange(params.OnRefuse, {})) onRefuse();
  Close();
}

void ShopSpecialDealController::Close() {
  // Clearing both flags first stops the countdown in OnTimeTick and makes a pending store answer
  // harmless.
  isOpen = isRequestingProducts = false;
  Engine::CancelCalls(*this, StoreTimeoutCall);
  CloseWhenVisible(*this);
}

}  // namespace App::Ui
