#pragma once

#include <string>
#include <vector>

#include "shop/shop_card_offer_controller.h"
#include "shop/shop_panel.h"

namespace App::Ui {

// The stall with today's cards. The first one is a present. When the day is over it asks the server for new ones.
class ShopOffersController final : public ShopPanel {
public:
  Ref<Engine::Object> ShopOfferCardRes;
  Ref<Engine::Label> LblTimer;
  FIELDS(Required(ShopOfferCardRes), Required(LblTimer))

  const std::vector<Ref<ShopCardOfferController>>& Items() const { return items; }  // One for each offer, and maybe hidden ones.

  void Load() override;
  void Refresh() override;
  void OnSubscriptionPurchase() override;
  void LanguageChanged(const std::string& locale) override;
  void OnTimeTick();
  void Destroyed() override;

private:
  void CreateShopItems();
  ShopItemData DataOf(int slot) const;
  void Buy(ShopCardOfferController& card);
  void OnBought(const std::string& offerId, int alreadyBought, int costSC, int costHC);
  void CollectFreeCard(ShopCardOfferController& card);
  void OnFreeCardClaimed(ShopCardOfferController& card);
  void CheckNewUnit(const std::string& unitId);
  Ref<ShopCardOfferController> Find(const std::string& unitId) const;

  Ref<ShopCategoryView> view;
  std::vector<Ref<ShopCardOfferController>> items;
  bool canRefresh = true;
  bool newUnitBought = false;
};

}  // namespace App::Ui
