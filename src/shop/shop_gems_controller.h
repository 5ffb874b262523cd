#pragma once

#include "shop/shop_panel.h"

namespace App::Ui {

// The shelf that sells gems for real money. The first card offers a few free gems every day.
class ShopGemsController final : public ShopPanel {
public:
  Ref<Engine::Object> NetLoading;  // A loading spinner. Shown until the store has reported its prices.
  FIELDS(NetLoading)

  const std::vector<Ref<ShopCardController>>& Items() const { return items; }
  void Buy(const std::string& productId);  // Also used for subscriptions.

  void Load() override;
  void Refresh() override;
  void OnIAPLoaded() override;
  void LanguageChanged(const std::string& locale) override;
  void Destroyed() override;

private:
  Ref<ShopCardController> ShowGemPack(const ShopItemData& data);  // Reuses the pack's card, or creates one.
  void OnShopOpened();
  void ShowTitle();
  void ClaimFreeGems(ShopCardController& card);
  void SendFreeGemsAction(const Ref<ShopCardController>& card);

  Ref<ShopCategoryView> view;
  std::vector<Ref<ShopCardController>> items;
};

}  // namespace App::Ui
