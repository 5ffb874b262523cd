#pragma once

#include <vector>

#include "shop/daily_shop_panel.h"

// The card bazaar: coins, gems and cards for nothing or little, the same for everybody. The shop's page doesn't have it
// yet, and the server knows nothing of it: what is bought there is only shown.
namespace App::Ui {

class ShopCardBazzarView final : public ShopCardView {
protected:
  void ShowPicture(const ShopItemData& data) override;
};

class ShopCardBazzarController final : public ShopCardController {
public:
  Usr::Data::BazzarOffers::OfferData Offer;
  int AlreadyBought = 0;

  using ShopCardController::Init;
  void Init(ShopItemData data, const Usr::Data::BazzarOffers::OfferData& offer, int alreadyBought);
  void Refresh() override;
  void Purchase();  // A free one costs a film.

protected:
  void CheckUserTimedEffects() override;

private:
  void ShowReward();
};

// The shelf with its cards.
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
