#pragma once

#include "engine/canvas/label.h"
#include "shop/shop_card_controller.h"
#include "ui/controller.h"

namespace App::Ui {

class ShopContentController;

// A part of the shop page: a shelf, a pack or the subscription. ShopContentLoader creates the shelves and packs, but
// the subscription is part of the ShopContent template file. To sell something new, derive from this class and add a
// template to ShopContent.
class ShopPanel : public Lib::Ui::Controller {
public:
  Ref<ShopContentController> Shop;  // Set before Load is called.

  virtual void Load() {}                    // Creates the content. Called once.
  virtual void Refresh() {}                 // Updates the content, for example when the player opens the shop again.
  virtual void OnIAPLoaded() {}             // Called when the store has sent products and prices, or an error.
  virtual void OnSubscriptionPurchase() {}  // Updates what a subscription changes, such as VIP bonuses.
};

// A shelf with a title and a row of cards.
class ShopCategoryView : public Lib::Ui::Component {
public:
  Ref<Lib::Ui::Comp::CButton> BtnInfo;
  RequiredRef<Engine::Label> LblTitle;
  RequiredRef<Engine::Object> PnlItemsGrid;
  FIELDS(BtnInfo, LblTitle, PnlItemsGrid)

  void SetTitle(const std::string& title) { LblTitle->SetText(title); }
  void ShowInfo(bool show);                    // Shows the button for the drop chances of all chests.
  void AddShopCard(ShopCardController& card);  // Adds the card at the end.
};

}  // namespace App::Ui
