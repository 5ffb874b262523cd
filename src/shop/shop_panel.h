#pragma once

#include "engine/canvas/label.h"
#include "shop/shop_card_controller.h"
#include "ui/controller.h"

namespace App::Ui {

class ShopContentController;

// One part of the shop's page: a shelf, a pack, the subscription. ShopContentLoader makes them all and tells them what
// happens; whoever sells something new derives from it and puts a template into ShopContent.
class ShopPanel : public Lib::Ui::Controller {
public:
  Ref<ShopContentController> Shop;  // Here from the start.

  virtual void Load() {}                    // Once.
  virtual void Refresh() {}                 // At each visit after the first one.
  virtual void OnIAPLoaded() {}             // The store has said what it sells and for how much, or that it can't.
  virtual void OnSubscriptionPurchase() {}  // Some things are more for a VIP.
};

// A shelf with its name on it, and a row of cards.
class ShopCategoryView : public Lib::Ui::Component {
public:
  Ref<Lib::Ui::Comp::CButton> BtnInfo;
  RequiredRef<Engine::Label> LblTitle;
  RequiredRef<Engine::Object> PnlItemsGrid;
  FIELDS(BtnInfo, LblTitle, PnlItemsGrid)

  void SetTitle(const std::string& title) { LblTitle->SetText(title); }
  void ShowInfo(bool show);                    // The button that leads to the chances of all chests.
  void AddShopCard(ShopCardController& card);  // Behind the others.
};

}  // namespace App::Ui
