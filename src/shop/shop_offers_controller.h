#pragma once

#include <string>
#include <vector>

#include "shop/daily_shop_panel.h"
#include "shop/shop_card_offer_controller.h"

namespace App::Ui {

// The stall with today's cards. The first one is a present.
class ShopOffersController final : public DailyShopPanel {
public:
  RequiredRef<Engine::Object> ShopOfferCardRes;
  FIELDS_WITH_BASE(DailyShopPanel, ShopOfferCardRes)

  const std::vector<Ref<ShopCardOfferController>>& Items() const {
    return items;
  }  // One for each offer, and maybe hidden ones.

  void Load() override;
  void OnSubscriptionPurchase() override;
  void Destroyed() override;

private:
  void CreateShopItems() override;
  ShopItemData CreateItemData(int slot) const;
  void Buy(ShopCardOfferController& card);
  void OnBought(const std::string& offerId, int alreadyBought, int costSC, int costHC);
  void CollectFreeCard(ShopCardOfferController& card);
  void OnFreeCardClaimed(ShopCardOfferController& card);
  void CheckNewUnit(const std::string& unitId);
  Ref<ShopCardOfferController> Find(const std::string& unitId) const;

  std::vector<Ref<ShopCardOfferController>> items;
  bool newUnitBought = false;
};

}  // namespace App::Ui
