#pragma once

#include <optional>

#include "data/shop_records.h"
#include "shop/shop_panel.h"
#include "ui/window.h"

// Gems every day for a month: the part of the shop's page that sells them, and the window that tells more about being a
// VIP.
namespace App::Ui {

// A button that gives the day's gems, or says when the next ones come.
class CollectButton final : public Lib::Ui::Component {
public:
  RequiredRef<Lib::Ui::Comp::CButton> Button;
  RequiredRef<Engine::Label> LblCollect, LblPickUpCountdown;
  FIELDS(Button, LblCollect, LblPickUpCountdown)

  void WatchLock(const std::string& lockType);  // Of the player's locks. Called again whenever these may have changed.
  void OnTimeTick();
  void Created() override;

private:
  void CanPickUp(bool state);
  int64_t lockedUntil = 0;  // Unix milliseconds; 0 is not at all.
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
  void EnableBuyButton(bool state);
};

class GemsSubscriptionController final : public ShopPanel {
public:
  std::string PackageId = "monthly";         // What is sold, and what the player's running subscription is called.
  std::string PickUpId = "monthlyPickedUp";  // The lock until the next day's gems.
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
  void SendRefreshAction();  // The server may have renewed it.

  Ref<GemsSubscriptionView> view;
  std::optional<int64_t> runsUntil;  // Unix milliseconds.
  bool canRefreshMonthly = true;
};

struct VipSubsParam {
  const Db::StorePackage* Subscription = nullptr;
  Ref<ShopContentController> Shop;
};

// The window "VipSubscriptionWindow".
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
  void Unsubscribe();  // It runs to its end, but renews itself no longer.
  void Collect();
  std::function<void()> GetRefreshCallback();

  VipSubsParam params;
};

}  // namespace App::Ui
