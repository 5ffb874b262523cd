#pragma once

#include <memory>
#include <vector>

#include "data/inbox.h"
#include "shop/shop_panel.h"

namespace App::Ui {

class ShopPackController;

// Fills the shop's page: packs that the server offers this player, today's cards, chests, coins, gems. It also asks the
// store what it sells, for all of them.
class ShopContentLoader final : public Usr::Data::BaseInboxMessageVisitor {
public:
  using Pack = std::shared_ptr<const Usr::Data::ShopOfferMessage>;

  explicit ShopContentLoader(ShopContentController& shop) : shop(shop) {}

  void Load();
  void Refresh();
  void RefreshSpecialPacks(bool refreshIapProducts);  // The inbox has changed, or something was bought.
  void OnSubscriptionPurchase();

  const std::vector<Ref<ShopPanel>>& Panels() const { return panels; }  // From the top, without the packs.
  const std::vector<Ref<ShopPackController>>& SpecialPacks() const {
    return specialPacks;
  }                                                    // The least important first.
  void RemovedPackCategory(ShopPackController& pack);  // It has ended.

  void Visit(const Usr::Data::ShopOfferMessage& message) override;

private:
  void ShowSpecialPacks();
  void RequestProducts();

  ShopContentController& shop;
  std::vector<Ref<ShopPanel>> panels;
  std::vector<Ref<ShopPackController>> specialPacks;
  std::vector<Pack> offers;  // While the inbox is looked through.
};

}  // namespace App::Ui
