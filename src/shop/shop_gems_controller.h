#pragma once

#include "shop/shop_panel.h"

namespace App::Ui {

// The shelf with gems for money. The first card is a few of them for free, every day.
class ShopGemsController final : public ShopPanel {
public:
  Ref<Engine::Object> NetLoading;  // Turns until the store has said what it asks for them.
  FIELDS(NetLoading)

  const std::vector<Ref<ShopCardController>>& Items() const { return items; }
  void Buy(const std::string& productId);  // Subscriptions are bought here too.

  void Load() override;
  void Refresh() override;
  void OnIAPLoaded() override;
  void LanguageChanged(const std::string& locale) override;
  void Destroyed() override;

private:
  Ref<ShopCardController> Show(const ShopItemData& data);  // On the card that it had before, else on a new one.
  void Open();
  void ShowTitle();
  void ClaimFreeGems(ShopCardController& card);
  void SendFreeGemsAction(const Ref<ShopCardController>& card);

  Ref<ShopCategoryView> view;
  std::vector<Ref<ShopCardController>> items;
};

}  // namespace App::Ui
