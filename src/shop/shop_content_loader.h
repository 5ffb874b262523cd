#pragma once

#include <string>
#include <vector>

#include "data/inbox.h"
#include "shop/shop_panel.h"

namespace App::Ui {

class ShopPackController;

// Fills the shop's page: packs that the server offers this player, today's cards, chests, coins, gems. It also asks the
// store what it sells, for all of them.
class ShopContentLoader final : public Usr::Data::BaseInboxMessageVisitor {
public:
  // The parts' names, by which others scroll to them.
  static constexpr const char* CoinsCategory = "CoinsShopCategory";
  static constexpr const char* GemsCategory = "GemsShopCategory";
  static constexpr const char* ChestCategory = "ChestShopCategory";
  static constexpr const char* OffersCategory = "OffersShopCategory";
  static constexpr const char* PackCategory = "PackCategory";  // And "_" with the pack's template.

  explicit ShopContentLoader(ShopContentController& shop) : shop(shop) {}

  void Load();
  void Refresh();
  void RefreshSpecialPacks(bool refreshIapProducts);  // The inbox has changed, or something was bought.
  void OnSubscriptionPurchase();

  const std::vector<Ref<ShopPanel>>& Panels() const { return panels; }  // Without the packs.
  const std::vector<Ref<ShopPackController>>& SpecialPacks() const { return specialPacks; }
  void Visit(const Usr::Data::ShopOfferMessage& message) override;

private:
  void AskStore();
  void OnStoreAnswered();

  ShopContentController& shop;
  std::vector<Ref<ShopPanel>> panels;
  std::vector<Ref<ShopPackController>> specialPacks;  // The least important first.
  std::vector<const Usr::Data::ShopOfferMessage*> specialPacksToCreate;
};

}  // namespace App::Ui
