/*
 * Confirms a purchase of coins for gems and plays its effects. Created fetches the view and
 * connects the buttons, so it must run before Init, which fills in the text and price and builds a
 * display copy of the shelf's card. BuyCoins checks that the player can pay, starts the effects
 * without waiting for the server, and then sends the purchase.
 */
#include "shop/shop_coins_confirm_controller.h"

#include "data/user.h"
#include "engine/core/animator.h"
#include "engine/core/input.h"
#include "engine/core/world.h"
#include "framework/rect_extensions.h"
#include "net/shop_actions.h"
#include "player/hud_helper.h"
#include "res/sound_manager.h"
#include "shop/shop_helper.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/text_utils.h"
#include "ui_common/ui_message_box.h"
#include "ui_common/ui_utils.h"
#include "ui_common/window_closer.h"

namespace App::Ui {

void ShopCoinsConfirmView::SetCost(const ShopItemData& data) {
  int64_t discountEnd = data.HCDiscountTimestamp;
  bool hasDiscount = ShopHelper::IsDiscountActive(data.HCDiscount, discountEnd);
  std::string price = TextUtils::GetNumberWithSpacing(data.HC);
  LblPrice->SetText(hasDiscount ? TextUtils::StrikeThrough(price) : price);
  DiscountCntr->Owner()->SetActive(hasDiscount);
  if (!hasDiscount) return;
  // HCDiscount is the amount taken off, not the reduced price: 500 gems with a discount of 100
  // cost 400.
  int discountPrice = data.HC - data.HCDiscount;
  // Calls SetCost again when the discount ends, to return to the plain price. `data` is captured
  // by copy because the callback runs after this call has returned.
  DiscountCntr->Init(discountPrice, /*icon*/ nullptr, discountEnd, [this, data] { SetCost(data); });
}

void ShopCoinsConfirmController::Created() {
  WindowController::Created();
  coinsView = Get<ShopCoinsConfirmView>();
  coinsView->OpenStart.Add(this, [this](auto&) {
    UiUtils::AcquireHud();
    if (coinsView->BtnBuy) Engine::Input.DebounceCostlyTaps();
  });
  coinsView->CloseStart.Add(this, [](auto&) {
    constexpr bool toBaseLayer = true;  // Moves the HUD below all windows.
    UiUtils::ReleaseHud(toBaseLayer);
  });
  coinsView->BtnBack->Clicked.Add(this, [this] { Close(); });
  if (coinsView->BtnBuy) coinsView->BtnBuy->Clicked.Add(this, [this] { BuyCoins(); });
}

void ShopCoinsConfirmController::Init(const std::any& param) {
  // Throws std::bad_any_cast if `param` holds another type. The result is kept as a member,
  // because BuyCoins needs the shelf's card, the index and the callback later.
  data = std::any_cast<CoinsConfirmData>(param);
  const ShopItemData& item = data.ShopCoinsCard->Data;
  // Bonus already contains the full amount, so it replaces the name instead of being added to it.
  coinsView->LblDesc->SetText(Lib::Ui::Translate("STR_BUY") + " " + (item.Bonus.empty() ? item.Name : item.Bonus));
  coinsView->SetCost(item);
  CreateCoinsCard(item);
}

void ShopCoinsConfirmController::CreateCoinsCard(const ShopItemData& item) {
  // If Init runs again for the same window, the previous card has to go before the new one takes
  // its place.
  if (newCard) newCard->Owner()->DestroyNow();
  Ref<Engine::Object> cardObject = Engine::Instantiate(ShopCardRes, coinsView->PnlCardParent);
  newCard = cardObject->Get<ShopCardController>();
  newCard->InjectUiContext(Context);
  newCard->View->AdPrefab = nullptr;  // The card isn't an offer, so it mustn't turn grey while no ad is available.
  // Unlike on the shelf, no store item is passed, so BuyCoins takes it from the shelf's card.
  newCard->Init(item);
  newCard->TimeUserEffect.reset();  // Stops the countdown to the next free item.
  ShopCardView& view = *newCard->View;
  view.HideBottomLine();
  view.FrameImg->SetEnabled(false);
  view.ShowName(false);
  view.BtnBuy->SetEnabled(false);
  view.ShowBonusRibon(false);
  view.ShowDiscountRibbon(false);
  lightrays = ShopHelper::AddCardLightrays(coinsView->PnlCardParent, 1);
  if (coinsView->StarsParticles) coinsView->StarsParticles->SetActive(false);
}

void ShopCoinsConfirmController::BuyCoins() {
  const Db::StoreItem& item = *data.ShopCoinsCard->StoreItem;
  Db::Cost cost = Player().Data.Utils.GetStoreItemCost(item);
  // Returns before anything has changed, so the window stays usable.
  if (!Player().CanPay(cost)) return UiMessageBox::OpenNotEnoughResources(cost);
  coinsView->BtnBack->SetInteractable(false);
  int particleStep = data.Index;  // The higher the index, the more coins fly.
  customParticlePool = HudHelper::CreateCoinsParticles(particleStep, Kelvar::CenterOf(*coinsView->PnlCardParent),
                                                       Engine::SortingLayer::UI_fg, ParticleOrder);
  // There is no VIP factor here, because Buy never opens this window for the free coins: 1000 with
  // a bonus of 200 counts as 1200.
  HudHelper::EnableManualScUpdate(item.Amount + item.Bonus, particleStep);
  PlayOnBoughtEffect();
  // Copies the success callback, so it runs even if the window is gone. The window closes first,
  // since the callback may lead the player elsewhere; without a callback it stays open.
  auto onBought = [self = Ref(this), onSuccess = data.OnBoughtSuccess] {
    if (self) self->coinsView->BtnBack->SetInteractable(true);
    if (!onSuccess) return;
    if (self) self->Close();
    onSuccess();
  };
  Player().Actions->Shop->BuyCoins(item.Amount, {WithQuietInputLock(onBought), MakeCloseCallback(*this)});
}

void ShopCoinsConfirmController::PlayOnBoughtEffect() {
  Lib::Snd::SoundManager::Current()->PlaySfx("Purchased");
  // The pool is destroyed after emitting, so BuyCoins creates a new one for each purchase.
  if (customParticlePool) customParticlePool->Emit(/*destroyAfterEmit*/ true);
  ShopHelper::Restart(lightrays);
  ShopHelper::Restart(coinsView->StarsParticles);
  if (newCard) ShopHelper::Bump(newCard->Owner());
}

void ShopCoinsConfirmController::Close() {
  // The stars may still be playing when a successful purchase closes the window.
  if (coinsView->StarsParticles) coinsView->StarsParticles->SetActive(false);
  Context->WindowManager->CloseWindow(Name());
}

}  // namespace App::Ui
