#pragma once

#include <string>
#include <vector>

#include "shop/shop_panel.h"

namespace App::Ui {

// The shelf with chests, or the one with coins: what the game database's list says. One thing on each is free now and
// then.
class ShopCategoryController final : public ShopPanel {
public:
  std::string ShopId;  // "ChestShop" or "CoinShop".
  FIELDS(Required(ShopId))

  const std::vector<Ref<ShopCardController>>& Items() const { return items; }

  void Load() override;
  void Refresh() override;
  void OnSubscriptionPurchase() override;
  void LanguageChanged(const std::string& locale) override;
  void Destroyed() override;

private:
  ShopItemData CreateItemData(const Db::StoreItem& item) const;
  bool IsKnown(const Db::StoreItem& item) const;
  const Db::SlotChestDefinition* FindChest(const std::string& type) const;  // As the player gets it by now.
  void ShowTitle();
  void Buy(ShopCardController& card);
  void ClaimChest(ShopCardController& card);
  void ClaimCoins(ShopCardController& card);
  void SendFreeChestAction(ShopCardController& card);
  void SendFreeCoinsAction(ShopCardController& card);
  static void OnFreeCoinsClaimed(const Ref<ShopCardController>& card);

  Ref<ShopCategoryView> view;
  std::vector<Ref<ShopCardController>> items;
};

}  // namespace App::Ui
