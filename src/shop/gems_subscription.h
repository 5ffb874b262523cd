#pragma once

#include <optional>

#include "data/shop_records.h"
#include "shop/shop_panel.h"
#include "ui/window.h"

// Monthly subscriptions with daily gems: the panel that sells them on the shop page, and the window that explains the
// VIP subscription.
namespace App::Ui {

// The button that collects the daily gems. Shows a countdown until the next ones are available.
class CollectButton final : public Lib::Ui::Component {
public:
  RequiredRef<Lib::Ui::Comp::CButton> Button;
  RequiredRef<Engine::Label> LblCollect, LblPickUpCountdown;
  FIELDS(Button, LblCollect, LblPickUpCountdown)

  // Disables the button until the player's lock of this type expires. Call this again whenever Profile::TimedLocks may
  // have changed.
  void SetLock(const std::string& lockType);
  void OnTimeTick();
  void Created() override;

private:
  void CanPickUp(bool canPickUp);
  int64_t lockedUntil = 0;  // In Unix milliseconds. 0 if the gems can be collected.
};

class GemsSubscriptionView final : public Lib::Ui::Component {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnBuySubscription;
  RequiredRef<CollectButton> BtnCollectSubscription;
  RequiredRef<Engine::Object> PnlSubscriptionContent;
  Ref<Engine::Object> PnlMonthlyCountdown, NetLoading;
  RequiredRef<Engine::Label> LblSubscriptionDesc, LblMonthlyCountdown;
  Ref<Engine::Label> LblSubscriptionPrice, LblGemsImmediately, LblMonthlyTitle;
  FIELDS(BtnBuySubscription, BtnCollectSubscription, PnlSubscriptionContent, PnlMonthlyCountdown, NetLoading,
         LblSubscriptionPrice, LblSubscriptionDesc, LblGemsImmediately, LblMonthlyTitle, LblMonthlyCountdown)

  void ShowLoading(bool isLoading);
  void RefreshSubscription(bool hasSubscription);
  void EnableBuyButton(bool isEnabled);
};

class GemsSubscriptionController final : public ShopPanel {
public:
  // The type of the subscription's store package. While the player is subscribed, Profile::TimedEffects contains an
  // entry of the same type.
  std::string PackageId = "monthly";
  std::string PickUpId = "monthlyPickedUp";  // The lock that lasts until the player can collect gems again.
  FIELDS(PackageId, PickUpId)

  void Load() override;
  void Refresh() override;
  void OnIAPLoaded() override;
  void OnSubscriptionPurchase() override;
  void LanguageChanged(const std::string& locale) override;

private:
  bool IsVipExperiment() const;
  void GetTimeEffects();
  void ShowOffer();
  void BuySubscription();
  void CollectSubscription();
  void UpdateMonthlySubscription();
  void SendRefreshAction();  // Updates the profile, because the server may have renewed the subscription.

  Ref<GemsSubscriptionView> view;
  std::optional<int64_t> subscriptionEnd;  // In Unix milliseconds. Unset without a subscription.
  bool canRefreshMonthly = true;
};

struct VipSubsParam {
  const Db::StorePackage* Subscription = nullptr;
  Ref<ShopContentController> Shop;
};

// "VipSubscriptionWindow": explains and sells the VIP subscription.
class VipSubsWindowController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnSubscribe, BtnBack;
  Ref<Lib::Ui::Comp::CButton> BtnUnsubscribe;
  RequiredRef<CollectButton> BtnCollect;
  RequiredRef<Engine::Label> LblPrice, LblGemsImmediately, LblGemsDaily;
  RequiredRef<Engine::Object> LblActivated, LblBecome;
  FIELDS_WITH_BASE(WindowController, BtnSubscribe, BtnUnsubscribe, BtnBack, BtnCollect, LblPrice, LblGemsImmediately,
                   LblGemsDaily, LblActivated, LblBecome)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;

private:
  void Refresh();
  void Subscribe();
  void Unsubscribe();  // Cancels the automatic renewal. The subscription remains active until it expires.
  void Collect();
  std::function<void()> MakeRefreshCallback();

  VipSubsParam params;
};

}  // namespace App::Ui
