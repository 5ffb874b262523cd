#include "shop/shop_watch_ad_controller.h"

#include "common/experimentation.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/core/coroutine.h"
#include "engine/core/world.h"
#include "net/card_actions.h"
#include "net/shop_actions.h"
#include "player/hud_helper.h"
#include "services/ad_controller.h"
#include "shop/shop_helper.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/text_utils.h"
#include "ui_common/window_closer.h"

namespace App::Ui {

using Lib::Ui::Translate;

void ShopWatchAdController::Created() {
  ShopOfferConfirmController::Created();
  adView = Get<ShopWatchAdView>();
  adView->BtnClaim->Clicked.Add(this, [this] { OnClaimClick(); });
  adView->BtnWatchAd->Clicked.Add(this, [this] { OnWatchAdClick(); });
}

void ShopWatchAdController::Init(const std::any& param) {
  ShopOfferConfirmController::Init(param);
  // An expired offer is replaced with today's free card. The window closes only if there is none.
  auto canStayOpen = [this] { return isDoubled || IsOfferAvailable() || ShowTodaysCard(); };
  CloseWhenExpired(*this, canStayOpen, "STR_MISSED_OFFER");
  if (IsCoins()) ShowCoinsInTitle();
  bool getsSecondCard = !IsCoins() && Player().Profile.Vip;
  ShowExtraCards(getsSecondCard ? 1 : 0);
  CreateCards();
  bool canWatch = AdHelper::CanShowRewardedVideo();
  adView->BtnWatchAd->Owner()->SetActive(canWatch);
  constexpr bool useGrayscale = true;
  if (canWatch) adView->BtnWatchAd->Get<WatchAdButton>()->Initialize(useGrayscale);
  // Players who have watched an ad to get here can't leave without the reward.
  adView->BtnBack->Owner()->SetActive(!Player().HasFeature(Experimentation::FreeShopStuffAds));
}

bool ShopWatchAdController::IsCoins() const { return data.ID == Player().Data.Globals.FreeCoinsId; }
int ShopWatchAdController::GetRewardFactor() const { return (isDoubled ? 2 : 1) * (Player().Profile.Vip ? 2 : 1); }
int ShopWatchAdController::GetCoinReward() const {
  return (data.ShopCard->StoreItem->Amount + data.ShopCard->StoreItem->Bonus) * GetRewardFactor();
}

// ---------- Display

void ShopWatchAdController::ShowCoinsInTitle() {
  adView->LblTitle->SetText(TextUtils::GetNumberWithSpacing(GetCoinReward()) + " " + Translate("STR_COINS_UI_CZECH"));
}

void ShopWatchAdController::ShowExtraCards(size_t count) {
  for (size_t i = 0; i < adView->PnlDoubledCards.size(); i++) adView->PnlDoubledCards[i]->SetActive(i < count);
}

void ShopWatchAdController::CreateCards() {
  if (IsCoins()) {
    coinCard = CreateCoinsCard(adView->PnlCard);
    CreateCoinsCard(adView->PnlDoubledCards.front());
    lightrays = ShopHelper::AddCardLightrays(adView->PnlCard, 1);
    return;
  }
  Ref<CardController> mainCard = CreateUnitCard(adView->PnlCard);
  lightrays = ShopHelper::AddCardLightrays(mainCard->Owner()->Parent());
  // ShowExtraCards decides which of these cards are visible.
  size_t extraCards = Player().Profile.Vip ? adView->PnlDoubledCards.size() : 1;
  for (size_t i = 0; i < extraCards; i++) {
    Ref<CardController> card = CreateUnitCard(adView->PnlDoubledCards[i]);
    card->SelectAction = nullptr;
    card->SetOwned(false);  // Hides the number of copies, which is only shown on the main card.
    card->View->CardGlowGo()->SetActive(true);
  }
}

// Called if a new day has begun while the window is open. Shows the new day's free card instead of closing the window,
// because the player may have watched an ad to get here. Returns false if there is no free card.
bool ShopWatchAdController::ShowTodaysCard() {
  const auto& offers = Player().Profile.Offers.CardOffers;
  auto slot = size_t(data.SlotId);
  if (slot >= offers.size() || !Usr::Data::Offers::IsFree(offers[slot])) return false;
  std::vector<Ref<Engine::Object>> cardParents = adView->PnlDoubledCards;
  cardParents.push_back(adView->PnlCard);
  for (const Ref<Engine::Object>& parent : cardParents) {
    for (const Ref<Engine::Object>& oldCard : parent->Children()) oldCard->Destroy();
  }
  unitCard = nullptr;
  ShopOfferConfirmParams newParams = data;
  newParams.ID = offers[slot].PrototypeId;
  Init(newParams);
  return true;
}

Ref<ShopCardController> ShopWatchAdController::CreateCoinsCard(const Ref<Engine::Object>& parent) {
  Ref<ShopCardController> card = Engine::Instantiate(ShopCardRes, parent)->Get<ShopCardController>();
  card->InjectUiContext(Context);
  card->View->AdPrefab = nullptr;  // The card isn't an offer, so it mustn't turn grey while no ad is available.
  card->Init(data.ShopCard->Data, data.ShopCard->StoreItem);
  card->TimeUserEffect.reset();   // Stops the countdown to the next free coins.
  constexpr float scale = 1.35f;  // The window was designed for a unit's card, which is larger.
  card->Owner()->SetLocalScale(scale);
  parent->Get<Engine::Rectangle>()->SetWidth(card->Get<Engine::Rectangle>()->Size().x * scale);
  ShopCardView& view = *card->View;
  view.SetIsCollected(false);
  view.FreeCardHighlight->SetActive(false);
  view.SetCountdown(TextUtils::GetNumberWithSpacing(GetCoinReward()));
  view.ShowName(false);
  view.ShowBonusRibon(false);
  view.BtnBuy->SetEnabled(false);
  return card;
}

// ---------- Player actions

void ShopWatchAdController::OnClaimClick() {
  if (isDoubled) Close();  // The player has already received the reward.
  else CollectFreeStuff();
}

void ShopWatchAdController::OnWatchAdClick() {
  auto claimDouble = [this] {
    isDoubled = true;
    Net::NetActions& actions = *Player().Actions;
    actions.DelayActions();  // Send both actions in one batch: the first one gets the item, the second one doubles it.
    CollectFreeStuff();
    actions.Cards->DoubleReward("shop", WithQuietInputLock(this, [this] { ReportCompletion(); }));
    actions.FlushActions();
  };
  AdHelper::ShowRewardedVideo(Ads::AdPlaces::RV_ShopDoubleReward, IfAlive(this, claimDouble));
}

void ShopWatchAdController::CollectFreeStuff() {
  adView->BtnBack->SetInteractable(false);
  auto onClaimed = WithQuietInputLock(this, [this] { OnClaimed(); });
  if (IsCoins()) {
    int particleStep = isDoubled ? 1 : 0;  // The higher it is, the more coins fly.
    HudHelper::EnableManualScUpdate(GetCoinReward(), particleStep);
    HudHelper::PlayCoinsParticles(particleStep, adView->PnlCard->Position());
    ShowCoinsInTitle();
    int normalAmount = data.SlotId;  // For free coins, SlotId contains their amount.
    Player().Actions->Shop->BuyCoins(normalAmount, {onClaimed, MakeCloseCallback(*this)});
  } else {
    Usr::Data::CardInfo info = UnitInfo();
    if (Player().FindCard(data.ID) && info.Level < info.MaxLevel())
      unitCard->SetCardCounter(info.Count + GetRewardFactor(), info.CopiesRequired());
    Player().Actions->Shop->BuyCardsOffer(data.ID, data.SlotId, {onClaimed, MakeCloseCallback(*this)});
  }
  RevealCards();
}

void ShopWatchAdController::RevealCards() {
  PlayOnBoughtEffect();
  if (coinCard) ShopHelper::Bump(coinCard->Owner());
  // Otherwise, the WatchAdButton would enable the button again as soon as the next ad is ready.
  adView->BtnWatchAd->Get<WatchAdButton>()->SetActive(false);
  if (isDoubled) {
    adView->BtnBack->Owner()->SetActive(false);
    adView->BtnWatchAd->Owner()->SetActive(false);
    bool getsSecondCard = !IsCoins() && Player().Profile.Vip;  // VIPs get two cards, doubled to four.
    ShowExtraCards(getsSecondCard ? adView->PnlDoubledCards.size() : 1);
    adView->LblDescription->SetText(Translate("STR_SHOP_CLAIM_DOUBLED"));
  } else {
    adView->BtnClaim->SetInteractable(false);
    adView->BtnWatchAd->SetInteractable(false);
  }
}

void ShopWatchAdController::OnClaimed() {
  constexpr float closeDelay = 1;
  adView->BtnBack->SetInteractable(true);
  if (isDoubled) return;  // The player closes the window themselves.
  ReportCompletion();
  Engine::CallLater(this, closeDelay, [this] { Close(); });
}

void ShopWatchAdController::ReportCompletion() {
  if (unitCard) RefreshCard(*unitCard);
  if (data.OnBuyCompleted) data.OnBuyCompleted("", 0, 0, 0);  // These values only matter for items with a price.
}

}  // namespace App::Ui
