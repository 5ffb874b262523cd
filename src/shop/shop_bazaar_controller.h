#pragma once

#include <vector>

#include "shop/daily_shop_panel.h"

// The card bazaar offers the same free or cheap coins, gems and cards to everybody. It isn't part of the shop page yet,
// and the server doesn't support it, so players see what they bought but don't receive it.
namespace App::Ui {

class ShopCardBazzarView final : public ShopCardView {
protected:
  void ShowImage(const ShopItemData& data) override;
};

class ShopCardBazzarController final : public ShopCardController {
public:
  Usr::Data::BazzarOffers::OfferData Offer;
  int AlreadyBought = 0;

  using ShopCardController::Init;
  void Init(ShopItemData data, const Usr::Data::BazzarOffers::OfferData& offer, int alreadyBought);
  void Refresh() override;
  void Purchase();  // Free offers require watching an ad.

protected:
  void CheckUserTimedEffects() override;

private:
  void ShowReward();
};

// The shelf with the bazaar's offers.
class ShopBazaarController final : public DailyShopPanel {
public:
  RequiredRef<Engine::Object> ShopBazzarCardRes;
  FIELDS_WITH_BASE(DailyShopPanel, ShopBazzarCardRes)

  void Destroyed() override;

private:
  void CreateShopItems() override;
  std::vector<Ref<ShopCardBazzarController>> items;
};

}  // namespace App::Ui
