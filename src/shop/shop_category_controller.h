#pragma once

#include <string>
#include <vector>

#include "shop/shop_panel.h"

namespace App::Ui {

// The chest shelf or the coin shelf, depending on ShopId. Their items are listed in the game database. Each shelf has
// one item that is periodically free.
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
  bool CheckItemExists(const Db::StoreItem& item) const;
  // Returns the variant of the chest that fits the player's progress, or null.
  const Db::SlotChestDefinition* FindChest(const std::string& baseId) const;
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
