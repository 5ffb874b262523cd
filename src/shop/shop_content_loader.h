#pragma once

#include <memory>
#include <vector>

#include "data/inbox.h"
#include "shop/shop_panel.h"

namespace App::Ui {

class ShopPackController;

// Creates the parts of the shop page: special packs that the server offers this player, today's cards, chests, coins
// and gems. Also requests products and prices from the store, and notifies all parts when the store has responded.
class ShopContentLoader final : public Usr::Data::BaseInboxMessageVisitor {
public:
  using Pack = std::shared_ptr<const Usr::Data::ShopOfferMessage>;

  explicit ShopContentLoader(ShopContentController& shop) : shop(shop) {}

  void Load();
  void Refresh();
  void RefreshSpecialPacks(bool refreshIapProducts);  // Call this after a purchase or when the inbox has changed.
  void OnSubscriptionPurchase();

  const std::vector<Ref<ShopPanel>>& Panels() const { return panels; }  // From top to bottom, without the packs.
  // Sorted by ascending importance, which is from bottom to top on the page.
  const std::vector<Ref<ShopPackController>>& SpecialPacks() const { return specialPacks; }
  void RemovedPackCategory(ShopPackController& pack);  // Call this when a pack is destroyed.

  void Visit(const Usr::Data::ShopOfferMessage& message) override;

private:
  void ShowSpecialPacks();
  void RequestProducts();

  ShopContentController& shop;
  std::vector<Ref<ShopPanel>> panels;
  std::vector<Ref<ShopPackController>> specialPacks;
  std::vector<Pack> visibleOffers;  // Only used by ShowSpecialPacks, while it searches the inbox.
};

}  // namespace App::Ui
