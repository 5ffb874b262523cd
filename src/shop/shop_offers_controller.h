#pragma once

#include <string>
#include <vector>

#include "shop/daily_shop_panel.h"
#include "shop/shop_card_offer_controller.h"

namespace App::Ui {

// The shelf with today's cards. The first one is free.
class ShopOffersController final : public DailyShopPanel {
public:
  RequiredRef<Engine::Object> ShopOfferCardRes;
  FIELDS_WITH_BASE(DailyShopPanel, ShopOfferCardRes)

  // One card for each offer. Surplus cards are hidden.
  const std::vector<Ref<ShopCardOfferController>>& Items() const { return items; }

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
  void MarkNewUnit(const std::string& unitId);
  Ref<ShopCardOfferController> FindCard(const std::string& unitId) const;

  std::vector<Ref<ShopCardOfferController>> items;
  bool newUnitBought = false;
};

}  // namespace App::Ui
