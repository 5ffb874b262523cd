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

constexpr auto Waiting = "store";

void ShopSpecialDealController::Created() {
  WindowController::Created();
  BtnBuy->Clicked.Add<&ShopSpecialDealController::Buy>(this);
  BtnRefuse->Clicked.Add<&ShopSpecialDealController::OnRefuse>(this);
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
  LblTimer->Owner()->Parent()->SetActive(params.OfferMessage->LastsUntil != -1);
  EnableButtons(true);
  auto isThere = [this, &inbox = Player().Profile.Inbox] {
    return buyInProcess || inbox.Messages.contains(params.OfferMessage->Id);
  };
  // If an earlier payment arrives late, the offer ends, but no message is necessary: the player is thanked for the
  // purchase anyway.
  CloseWhenExpired(*this, isThere, "");
  ShowPrice();
  if (params.OfferMessage->IsIAP() && !product) RequestProducts();
  CreateOffer();
  OnTimeTick();
  AnalyticsManager& analytics = AnalyticsManager::Instance();
  analytics.Track(AnalyticsEvent::offer_show, GetAnalyticsData());
  Json seen = Json::Object({{"interaction_type", "impression"}});
  seen.Merge(GetAnalyticsData());
  analytics.Track(AnalyticsEvent::offer_interaction, std::move(seen));
}

Json ShopSpecialDealController::GetAnalyticsData() const {
  return Json::Object({{"offer_name", params.OfferMessage->Name}, {"location", NameOf(params.Location)}});
}

void ShopSpecialDealController::ShowPrice() {
  const Usr::Data::ShopOfferMessage& offer = *params.OfferMessage;
  bool isGems = offer.PriceHard >= 1;
  LblInGamePrice->Owner()->Parent()->SetActive(offer.IsInGamePurchase());
  LblLocalizedPrice->Owner()->SetActive(!offer.IsInGamePurchase());
  LblInGamePrice->SetText(TextUtils::GetNumberWithSpacing(isGems ? offer.PriceHard : offer.PriceSoft));
  ImgCostIcon->SetPicture(isGems ? ImgGem : ImgCoin);
  LblLocalizedPrice->SetText(product ? product->LocalizedPrice : "...");
  if (product) BtnBuy->Owner()->GetOrAdd<StoreButton>()->SetProduct(product->ProductId, LblLocalizedPrice);
}

void ShopSpecialDealController::EnableButtons(bool state) {
  BtnBuy->SetInteractable(state && (product || !params.OfferMessage->IsIAP()));
  BtnRefuse->SetInteractable(state);
  BtnRefuse->BackKeyClick = state;
}

// If the window opens by itself, the price isn't known yet.
void ShopSpecialDealController::RequestProducts() {
  isRequestingProducts = true;
  EnableButtons(false);
  auto giveUp = IfAlive(this, [this] {
    if (isRequestingProducts) Close();
  });
  Engine::CallLater(this, StoreTimeout, giveUp, Waiting);
  auto answered = IfAlive(this, [this] {
    if (!std::exchange(isRequestingProducts, false)) return;
    Engine::CancelCalls(*this, Waiting);
    if (const auto* found = Context->IapController->GetProduct(*params.OfferMessage)) product = *found;
    ShowPrice();
    EnableButtons(true);
  });
  Context->IapController->GetIapProducts(answered, giveUp);
}

void ShopSpecialDealController::CreateOffer() {
  if (NetLoading) NetLoading->SetActive(true);
  for (const Ref<Engine::Object>& old : ContentParent->Children()) old->Destroy();
  Context->AsyncFactory->GetShopOffer(params.OfferMessage->PrefabName,
                                      [self = Ref(this), offer = params.OfferMessage](const Ref<Engine::Object>& made) {
                                        if (!self || self->params.OfferMessage != offer)
                                          return made ? made->Destroy() : void();
                                        if (!made) return self->OnRefuse();
                                        made->SetParent(self->ContentParent, Engine::KeepTransform::Local);
                                        made->Get<Engine::Rectangle>()->Fill();
                                        auto loaded = [self] {
                                          if (self && self->NetLoading) self->NetLoading->SetActive(false);
                                        };
                                        auto failed = [self] {
                                          if (self) self->Close();
                                        };
                                        if (auto view = made->Get<ShopPackViewData>())
                                          view->Init(*offer, "", loaded, failed, false);
                                      });
}

void ShopSpecialDealController::OnTimeTick() {
  if (!isOpen || params.OfferMessage->LastsUntil == -1) return;
  int64_t left = params.OfferMessage->LastsUntil / 1000 - TimeUtils::UnixTimeNow();
  LblTimer->SetText(TimeUtils::FormatTime(float(std::max<int64_t>(left, 0))));
  if (left <= 0 && !buyInProcess) OnRefuse();
}

// If the window opens by itself, the player may just be tapping something below it, and go on tapping there. Ignores
// such taps, even slow ones.
void ShopSpecialDealController::IgnoreAccidentalTaps() {
  constexpr float surprise = 0.7f, calm = 1.2f, longest = 2.5f;
  auto shownFor = float(Engine::Time.UnscaledNow - shownSince);
  isAccidentalTap = params.Location == SpecialDealParams::DisplayLocations::Game && shownFor < surprise;
  if (isAccidentalTap) Engine::Input.DebounceTaps(longest - shownFor, calm);
}

// Also reacts to taps that miss the button while the window is still growing.
void ShopSpecialDealController::Frame() {
  if (Engine::Input.WasPressed()) IgnoreAccidentalTaps();
}

void ShopSpecialDealController::Buy() {
  const Usr::Data::ShopOfferMessage& offer = *params.OfferMessage;
  if (!isOpen || isAccidentalTap) return;
  if (!offer.IsIAP()) BuyInGame({.Soft = offer.PriceSoft, .Hard = offer.PriceHard});
  else if (product) BuyInStore();
}

void ShopSpecialDealController::BuyInGame(const Db::Cost& cost) {
  if (!Player().CanPay(cost)) {
    return UiMessageBox::OpenNotEnoughResources(cost, [self = Ref(this), cost] {
      if (self) self->OnRefuse();
      HudHelper::OpenShop(cost.Hard < 1 ? "CoinsShopCategory" : "GemsShopCategory");
    });
  }
  Data::UserSnapshot::Save();
  auto bought = [self = Ref(this), offer = params.OfferMessage](const Net::Api::BuyOfferResponse& answer) {
    Data::UserStatusData before = Data::UserSnapshot::GetUserData();
    std::vector<std::string> units;
    for (const auto& [id, count] : answer.Reward.Units) units.push_back(id);
    Data::NewUnitsHelper::CheckForNewUnits(units, before.OwnedUnits);
    SpecialPacksPurchaser::ProcessReward(*offer, answer.Reward, before, true);
    if (self) self->OnBought();
  };
  Player().Actions->Shop->BuyOffer(params.OfferMessage->Key, {WithInputLock(bought), MakeCloseCallback(*this)});
}

void ShopSpecialDealController::BuyInStore() {
  buyInProcess = true;
  auto bought = [this, offer = params.OfferMessage] {
    if (params.OfferMessage == offer) OnBought();
  };
  auto failed = [this, offer = params.OfferMessage] {
    if (params.OfferMessage == offer) buyInProcess = false;
  };
  Context->IapController->Buy(product->ProductId, IfAlive(this, bought), IfAlive(this, failed));
}

void ShopSpecialDealController::OnBought() {
  Json facts = GetAnalyticsData();
  facts.Set("source", params.IapProduct ? "shop" : "popup");
  AnalyticsManager::Instance().Track(AnalyticsEvent::offer_buy, std::move(facts));
  if (auto bought = std::exchange(params.OnBought, {})) bought();
  Close();
}

void ShopSpecialDealController::OnRefuse() {
  if (auto refused = std::exchange(params.OnRefuse, {})) refused();
  Close();
}

void ShopSpecialDealController::Close() {
  isOpen = isRequestingProducts = false;
  Engine::CancelCalls(*this, Waiting);
  CloseWhenVisible(*this);
}

}  // namespace App::Ui
