#pragma once

#include <vector>

#include "motion/custom_particle_pool.h"
#include "shop/shop_offer_confirm_controller.h"
#include "ui_common/watch_ad_button.h"

namespace App::Ui {

class ShopWatchAdView final : public ShopOfferConfirmView {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnClaim, BtnWatchAd;
  std::vector<Ref<Engine::Object>> PnlDoubledCards;  // Slots for additional cards.
  FIELDS_WITH_BASE(ShopOfferConfirmView, BtnClaim, BtnWatchAd, Required(PnlDoubledCards))
};

// "ShopWatchAdWindow": gives the player free coins or a free card, or twice as much if they watch an ad to the end.
class ShopWatchAdController final : public ShopOfferConfirmController {
public:
  RequiredRef<Engine::Object> ShopCardRes;  // The template for the coin card.
  FIELDS_WITH_BASE(ShopOfferConfirmController, ShopCardRes)

  using ShopOfferConfirmController::Init;
  void Init(const std::any& param) override;
  void Created() override;

private:
  bool IsCoins() const;
  int GetRewardFactor() const;  // VIP status and watching an ad each double the normal amount.
  int GetCoinReward() const;
  void ShowCoinsInTitle();
  void CreateCards();
  Ref<ShopCardController> CreateCoinsCard(const Ref<Engine::Object>& parent);
  void ShowExtraCards(size_t count);
  bool ShowTodaysCard();

  void OnClaimClick();
  void OnWatchAdClick();
  void CollectFreeStuff();
  void RevealCards();
  void OnClaimed();
  void ReportCompletion();

  Ref<ShopWatchAdView> adView;
  Ref<ShopCardController> coinCard;
  bool isDoubled = false;
};

}  // namespace App::Ui
