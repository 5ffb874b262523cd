/*
 * Runs the shop's subscription panel, its collect button and the window that sells the VIP
 * subscription. The player's profile decides what they show: a subscription's end comes from
 * TimedEffects, and the lock after a collection from TimedLocks. The panel and the button keep
 * copies of these times for their countdowns, so the copies must be read again after a purchase, a
 * collection or a server refresh. Without the VIP experiment, the panel buys directly through
 * ShopGemsController; with it, the panel opens the window, which buys through the same controller.
 */
#include "shop/gems_subscription.h"

#include <algorithm>

#include "common/experimentation.h"
#include "data/user.h"
#include "net/account_actions.h"
#include "net/shop_actions.h"
#include "shop/gem_packs_purchaser.h"
#include "shop/iap_controller.h"
#include "shop/shop_content_controller.h"
#include "shop/shop_gems_controller.h"
#include "shop/store_button.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/text_utils.h"
#include "ui_common/time_utils.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Lib::Ui::Translate;
using Lib::Ui::UiManager;
using Effects = std::vector<Usr::Data::TimedUserEffect>;

// Vip is looked up among the timed effects and VipPickedUp among the timed locks. The window uses
// this pair, while the panel uses its own PackageId and PickUpId.
constexpr auto Vip = "vip";
constexpr auto VipPickedUp = "vipPickedUp";

// Returns the end time of the first effect of this type, in Unix milliseconds, or nothing if there
// is none. An entry whose time has passed is still returned, so callers that care must compare it
// with the clock.
static std::optional<int64_t> FindEndTime(const Effects& effects, std::string_view type) {
  auto found = std::ranges::find(effects, type, &Usr::Data::TimedUserEffect::EffectType);
  return found == effects.end() ? std::nullopt : std::optional<int64_t>(found->LastsUntil);
}
// The division drops fractions: 1999 ms left gives 1, and 999 ms gives 0. Callers that test for
// more than 0 therefore treat the last second as already over.
static int64_t GetSecondsUntil(int64_t end) { return (end - TimeUtils::UnixTimeNowMilliseconds()) / 1000; }
// Negative values are shown as 0, because a tick can come after the end.
static std::string FormatCountdown(int64_t secondsLeft) {
  return TimeUtils::FormatTime(float(std::max<int64_t>(secondsLeft, 0)));
}

// Purchases go through the gems panel, so the panel list is searched for the first one of that
// class. Not finding it is an error rather than a null result, which lets callers use the result
// directly.
static Ref<ShopGemsController> FindGemsPanel(ShopContentController& shop) {
  for (const Ref<ShopPanel>& panel : shop.ContentLoader.Panels()) {
    if (auto* gems = Engine::Cast<ShopGemsController>(panel.Get())) return gems;
  }
  throw Error("The shop has no panel with a ShopGemsController");
}

// ---------- CollectButton

void CollectButton::Created() { UiManager::Current()->OnTimerTick.Add<&CollectButton::OnTimeTick>(this); }

void CollectButton::SetLock(const std::string& lockType) {
  // 0 stands for "not locked", which is also the result when the profile has no such lock.
  lockedUntil = FindEndTime(Player().Profile.TimedLocks, lockType).value_or(0);
  CanPickUp(lockedUntil == 0);
  // Fills in the countdown without waiting for the next tick. If the lock in the profile has
  // already run out, this also unlocks the button at once.
  OnTimeTick();
}

// The countdown and the collect label take turns, so exactly one of them is active.
void CollectButton::CanPickUp(bool canPickUp) {
  LblPickUpCountdown->Owner()->SetActive(!canPickUp);
  LblCollect->Owner()->SetActive(canPickUp);
  Button->SetInteractable(canPickUp);
}

void CollectButton::OnTimeTick() {
  if (lockedUntil == 0) return;
  int64_t secondsLeft = GetSecondsUntil(lockedUntil);
  LblPickUpCountdown->SetText(FormatCountdown(secondsLeft));
  if (secondsLeft > 0) return;
  // Makes later ticks return early. The profile may still list the old lock, but it isn't read
  // again until the next SetLock.
  lockedUntil = 0;
  CanPickUp(true);
}

// ---------- GemsSubscriptionView and its controller

void GemsSubscriptionView::ShowLoading(bool isLoading) {
  PnlSubscriptionContent->SetActive(!isLoading);
  if (NetLoading) NetLoading->SetActive(isLoading);
}

// Buying and collecting exclude each other, so one flag switches both buttons. This also ends the
// loading state, so call it only once the subscription state is known.
void GemsSubscriptionView::RefreshSubscription(bool hasSubscription) {
  BtnBuySubscription->Owner()->SetActive(!hasSubscription);
  BtnCollectSubscription->Owner()->SetActive(hasSubscription);
  if (PnlMonthlyCountdown) PnlMonthlyCountdown->SetActive(hasSubscription);
  ShowLoading(false);
}

void GemsSubscriptionView::EnableBuyButton(bool isEnabled) { BtnBuySubscription->SetInteractable(isEnabled); }

bool GemsSubscriptionController::IsVipExperiment() const {
  return Player().HasFeature(Experimentation::VipSubscription);
}

void GemsSubscriptionController::Load() {
  // Without a store, show the panel only to players who already have a subscription, so that they can collect gems.
  Owner()->SetActive(Lib::Iap::HasStore() || FindEndTime(Player().Profile.TimedEffects, PackageId));
  // Has to come before Refresh, which uses the view. LanguageChanged checks the view too, and does
  // nothing until it is set.
  view = Get<GemsSubscriptionView>();
  Context->UiManager->OnTimerTick.Add<&GemsSubscriptionController::UpdateMonthlySubscription>(this);
  view->BtnBuySubscription->Clicked.Add<&GemsSubscriptionController::BuySubscription>(this);
  view->BtnCollectSubscription->Button->Clicked.Add<&GemsSubscriptionController::CollectSubscription>(this);
  Refresh();
}

// Copies the subscription's end and the collection lock from the profile. SetLock also sets
// whether the collect button can be pressed, which undoes the disabling in SendRefreshAction.
void GemsSubscriptionController::GetTimeEffects() {
  subscriptionEnd = FindEndTime(Player().Profile.TimedEffects, PackageId);
  view->BtnCollectSubscription->SetLock(PickUpId);
}

void GemsSubscriptionController::Refresh() {
  view->ShowLoading(true);
  GetTimeEffects();
  if (view->LblMonthlyTitle) {
    view->LblMonthlyTitle->SetText(
        Translate(IsVipExperiment() && Player().Profile.VipAutoRenew ? "STR_RENEWED" : "STR_ENDS_IN"));
  }
  if (subscriptionEnd) view->RefreshSubscription(true);  // Otherwise, the loading spinner stays until OnIAPLoaded.
  // Shows the countdown right away, and handles a subscription that ended while the panel wasn't
  // being updated.
  UpdateMonthlySubscription();
}

void GemsSubscriptionController::OnIAPLoaded() {
  ShowOffer();
  view->RefreshSubscription(subscriptionEnd.has_value());
  const Db::StorePackage* package = Context->IapController->GetStorePackageOfType(PackageId);
  // The package comes from the game's own data and the product from the store. Buying needs both,
  // so the button stays disabled if either is missing.
  view->EnableBuyButton(package && Context->IapController->GetProduct(package->ID));
}

void GemsSubscriptionController::ShowOffer() {
  const Db::StorePackage* package = Context->IapController->GetStorePackageOfType(PackageId);
  bool isVip = IsVipExperiment();
  auto makeTokens = [](int gems) {
    return Lib::Res::TextManager::Tokens{{"value", TextUtils::GetNumberWithSpacing(gems)}};
  };
  std::string description;
  // The two texts promise different things: the VIP text names the gems given at purchase, the
  // other one the daily amount.
  if (package && isVip) description = Translate("STR_VIP_BUY_DESC", makeTokens(package->BonusGems));
  else if (package) description = Translate("STR_SUBSCRIPTION_DESC", makeTokens(package->GemAmount));
  view->LblSubscriptionDesc->SetText(description);
  if (view->LblSubscriptionPrice)
    view->LblSubscriptionPrice->SetText(package ? Context->IapController->GetProductPrice(package->ID) : "");
  // Under the VIP experiment this button only opens the window, whose own subscribe button is tied
  // to the product in Init.
  if (package && !isVip)
    view->BtnBuySubscription->Owner()->GetOrAdd<StoreButton>()->SetProduct(package->ID, view->LblSubscriptionPrice);
  constexpr int immediateGems = 500;
  if (package && view->LblGemsImmediately)
    view->LblGemsImmediately->SetText(Translate("STR_VIP_GEMS_IMMEDIATELY", makeTokens(immediateGems)));
}

void GemsSubscriptionController::LanguageChanged(const std::string&) {
  if (view) ShowOffer();
}

void GemsSubscriptionController::OnSubscriptionPurchase() {
  GetTimeEffects();
  view->RefreshSubscription(subscriptionEnd.has_value());
}

void GemsSubscriptionController::BuySubscription() {
  const Db::StorePackage* package = Context->IapController->GetStorePackageOfType(PackageId);
  // Checked again here, because the button's state dates from the last OnIAPLoaded.
  if (!package || !Context->IapController->GetProduct(package->ID)) return;
  if (!IsVipExperiment()) return FindGemsPanel(*Shop)->Buy(package->ID);
  Context->WindowManager->OpenWindow(KvUiConfig::Window::VipSubscriptionWindow, VipSubsParam{package, Shop});
}

void GemsSubscriptionController::CollectSubscription() {
  const Db::StorePackage* package = Context->IapController->GetStorePackageOfType(PackageId);
  if (!package) return;
  // Reading the profile again picks up the new lock, which turns the collect button into a
  // countdown.
  GemPacksPurchaser::CollectSubscription(*package, IfAlive(this, [this] { GetTimeEffects(); }));
}

// Runs on every timer tick. While time is left, it only updates the countdown. At the end, a VIP
// subscription is checked with the server, whereas a monthly one is closed locally: with 999 ms
// left, secondsLeft is 0, so the end time is cleared and the buy button returns.
void GemsSubscriptionController::UpdateMonthlySubscription() {
  if (!canRefreshMonthly) return;
  if (!subscriptionEnd) {
    if (Player().Profile.Vip) SendRefreshAction();  // VIPs always have a subscription, so the profile is outdated.
    return;
  }
  int64_t secondsLeft = GetSecondsUntil(*subscriptionEnd);
  view->LblMonthlyCountdown->SetText(secondsLeft > 0 ? FormatCountdown(secondsLeft) : "");
  if (secondsLeft > 0) return;
  if (IsVipExperiment()) return SendRefreshAction();  // The subscription may have been renewed.
  subscriptionEnd.reset();
  view->RefreshSubscription(false);
}

void GemsSubscriptionController::SendRefreshAction() {
  // Without this, every tick would send another request until the server answers.
  canRefreshMonthly = false;
  view->BtnCollectSubscription->Button->SetInteractable(false);
  Player().Actions->Accounts->Refresh(IfAlive(this, [this] {
    canRefreshMonthly = true;
    GetTimeEffects();
    // The profile is still inconsistent: a VIP must have a subscription. UpdateMonthlySubscription will retry.
    if (!subscriptionEnd && Player().Profile.Vip) return;
    // Updates an open VIP window, which listens to this event from Init on. The shop is refreshed
    // separately.
    Player().Events.OnVipSubsRefresh();
    Shop->Refresh();
  }));
}

// ---------- VipSubsWindowController

void VipSubsWindowController::Created() {
  WindowController::Created();
  BtnSubscribe->Clicked.Add<&VipSubsWindowController::Subscribe>(this);
  if (BtnUnsubscribe) BtnUnsubscribe->Clicked.Add<&VipSubsWindowController::Unsubscribe>(this);
  BtnCollect->Button->Clicked.Add<&VipSubsWindowController::Collect>(this);
  BtnBack->Clicked.Add(this, [this] { Context->WindowManager->CloseWindow(Name()); });
}

void VipSubsWindowController::Init(const std::any& param) {
  // Throws std::bad_any_cast if the window is opened with anything but a VipSubsParam, which
  // BuySubscription passes.
  params = std::any_cast<VipSubsParam>(param);
  if (params.Shop) params.Shop->SubscriptionBought.Add<&VipSubsWindowController::Refresh>(this);
  Player().Events.OnVipSubsRefresh.Add<&VipSubsWindowController::Refresh>(this);
  auto makeTokens = [](int gems) {
    return Lib::Res::TextManager::Tokens{{"value", TextUtils::GetNumberWithSpacing(gems)}};
  };
  LblGemsImmediately->SetText(Translate("STR_VIP_GEMS_IMMEDIATELY", makeTokens(params.Subscription->BonusGems)));
  LblGemsDaily->SetText(Translate("STR_VIP_GEMS_DAILY", makeTokens(params.Subscription->GemAmount)));
  LblPrice->SetText(Context->IapController->GetProductPrice(params.Subscription->ID));
  BtnSubscribe->Owner()->GetOrAdd<StoreButton>()->SetProduct(params.Subscription->ID, LblPrice);
  Refresh();
}

void VipSubsWindowController::Refresh() {
  const Usr::Data::UserProfile& player = Player().Profile;
  // Differs from player.Vip only while the profile is outdated.
  bool isRunning = FindEndTime(player.TimedEffects, Vip).has_value();
  BtnSubscribe->Owner()->SetActive(!isRunning);
  BtnCollect->Owner()->SetActive(isRunning);
  // After a cancellation the subscription still runs but no longer renews, so this button
  // disappears while collecting remains possible.
  if (BtnUnsubscribe) BtnUnsubscribe->Owner()->SetActive(isRunning && player.VipAutoRenew);
  LblActivated->SetActive(player.Vip);
  LblBecome->SetActive(!player.Vip);
  BtnCollect->SetLock(VipPickedUp);  // Locked after each collection until the next gems are ready.
}

void VipSubsWindowController::Subscribe() {
  const Usr::Data::UserProfile& player = Player().Profile;
  // A cancelled subscription remains active until it expires. Only then can the player buy another one.
  if (FindEndTime(player.TimedEffects, Vip) && !player.VipAutoRenew)
    return UiMessageBox::OpenMessage("", Translate("STR_VIP_SUBSCRIPTION_RUNNING"));
  FindGemsPanel(*params.Shop)->Buy(params.Subscription->ID);
}

// Returns a callback that refreshes this window and the shop, if they still exist.
std::function<void()> VipSubsWindowController::MakeRefreshCallback() {
  return [self = Ref(this), shop = params.Shop] {
    if (self) self->Refresh();
    if (shop) shop->Refresh();
  };
}

void VipSubsWindowController::Unsubscribe() {
  // The input lock covers the request. Afterwards, the refresh reads VipAutoRenew again and
  // updates the buttons to match.
  Player().Actions->Shop->CancelVipSubscription(WithInputLock(MakeRefreshCallback()));
}

void VipSubsWindowController::Collect() {
  // Takes the same path as the panel's collect button, but refreshes the whole shop as well, so
  // that the panel behind this window shows the new lock too.
  GemPacksPurchaser::CollectSubscription(*params.Subscription, MakeRefreshCallback());
}

}  // namespace App::Ui
