#pragma once

#include <vector>

#include "motion/custom_particle_pool.h"
#include "shop/shop_offer_confirm_controller.h"
#include "ui_common/watch_ad_button.h"

namespace App::Ui {

class ShopWatchAdView final : public ShopOfferConfirmView {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnClaim, BtnWatchAd;
  std::vector<Ref<Engine::Object>> PnlDoubledCards;  // Places for what comes on top.
  FIELDS_WITH_BASE(ShopOfferConfirmView, BtnClaim, BtnWatchAd, Required(PnlDoubledCards))
};

// The window "ShopWatchAdWindow": free coins or a free card, taken as they are, or twice for watching a film to its
// end.
class ShopWatchAdController final : public ShopOfferConfirmController {
public:
  RequiredRef<Engine::Object> ShopCardRes;  // The template of the card with coins.
  FIELDS_WITH_BASE(ShopOfferConfirmController, ShopCardRes)

  using ShopOfferConfirmController::Init;
  void Init(const std::any& param) override;
  void Created() override;

private:
  bool IsCoins() const;
  int Times() const;  // How often the player gets it.
  int Coins() const;
  void ShowCoins();  // As the window's title.
  void CreateCards();
  Ref<ShopCardController> CreateCoinsCard(const Ref<Engine::Object>& parent);
  void ShowExtraCards(size_t count);
  bool ShowTodaysCard();

  void OnClaimClick();
  void OnWatchAdClick();
  void CollectFreeStuff();
  void RevealCards();
  void OnClaimed();
  void Completed();

  Ref<ShopWatchAdView> adView;
  Ref<ShopCardController> coinCard;
  bool isDoubled = false;
};

}  // namespace App::Ui
