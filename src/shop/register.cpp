#include "shop/register.h"

#include "data/user.h"
#include "kit/ui_message_box.h"
#include "shop/shop_bazaar_controller.h"
#include "shop/shop_buy_confirm_controller.h"
#include "shop/shop_category_controller.h"
#include "shop/shop_coins_confirm_controller.h"
#include "shop/shop_content_controller.h"
#include "shop/shop_notif_controller.h"
#include "shop/shop_offers_controller.h"
#include "shop/shop_pack_controller.h"
#include "shop/shop_page.h"
#include "shop/shop_watch_ad_controller.h"
#include "ui/game.h"
#include "ui/window_samples.h"

namespace App {

void RegisterPurchases(Engine::World& world);  // Gems and subscriptions.

void RegisterShop(Engine::World& world) {
  RegisterPurchases(world);
  using namespace Ui;
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<ShopContentController>("ShopContentController");
  classes.Add<ShopContentView>("ShopContentView");
  classes.Add<ShopPage>("ShopPage");
  classes.Add<ShopBazaarController>("ShopBazaarController");
  classes.Add<ShopCardBazzarController>("ShopCardBazzarController");
  classes.Add<ShopCardBazzarView>("ShopCardBazzarView");
  classes.Add<ShopPanel>("ShopPanel");
  classes.Add<ShopCategoryView>("ShopCategoryView");
  classes.Add<ShopCategoryController>("ShopCategoryController");
  classes.Add<ShopOffersController>("ShopOffersController");
  classes.Add<ShopPackController>("ShopPackController");
  classes.Add<ShopPackViewData>("ShopPackViewData");
  classes.Add<ShopCardController>("ShopCardController");
  classes.Add<ShopCardView>("ShopCardView");
  classes.Add<ShopCardOfferController>("ShopCardOfferController");
  classes.Add<ShopCardOfferView>("ShopCardOfferView");
  classes.Add<RibbonBonusController>("RibbonBonusController");
  classes.Add<RibbonDiscountController>("RibbonDiscountController");
  classes.Add<ShopBuyConfirmController>("ShopBuyConfirmController");
  classes.Add<ShopCoinsConfirmController>("ShopCoinsConfirmController");
  classes.Add<ShopCoinsConfirmView>("ShopCoinsConfirmView");
  classes.Add<ShopOfferConfirmController>("ShopOfferConfirmController");
  classes.Add<ShopOfferConfirmView>("ShopOfferConfirmView");
  classes.Add<ShopWatchAdController>("ShopWatchAdController");
  classes.Add<ShopWatchAdView>("ShopWatchAdView");
  classes.Add<ShopNotifController>("ShopNotifController");

  UiMessageBox::OpenShop = ShopContentController::OpenAt;

  auto& samples = Lib::Ui::WindowSamples;
  auto player = []() -> const Usr::User& { return Player(); };
  samples["ShopBuyConfirmWindow"] = [=] {
    return ShopBuyConfirmParams{&player().Data.StoreItems["ChestShop"][2], "golden", "ChestShop"};
  };
}

}  // namespace App
