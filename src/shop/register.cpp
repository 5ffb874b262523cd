/*
 * Adds the shop's component classes to a world's registry and connects the shop to code outside
 * it. RegisterPurchases runs first for its own classes; then the message box and the gift window
 * receive callbacks that lead into the shop, and the window tools receive a sample chest. The
 * callbacks and samples live outside the world, so registering a second world overwrites them with
 * equal ones.
 */
#include "shop/register.h"

#include "data/user.h"
#include "inbox/gift_message_window.h"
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
#include "shop/special_packs_purchaser.h"
#include "ui/game.h"
#include "ui/window_samples.h"
#include "ui_common/ui_message_box.h"

namespace App {

void RegisterPurchases(Engine::World& world);  // Registers the components for gems and subscriptions.

void RegisterShop(Engine::World& world) {
  RegisterPurchases(world);
  using namespace Ui;
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<ShopContentController, ShopContentView, ShopPage, ShopBazaarController, ShopCardBazzarController>();
  classes.Add<ShopCardBazzarView, ShopPanel, ShopCategoryView, ShopCategoryController, ShopOffersController>();
  classes.Add<ShopPackController, ShopPackViewData, ShopCardController, ShopCardView, ShopCardOfferController>();
  classes.Add<ShopCardOfferView, RibbonBonusController, RibbonDiscountController, ShopBuyConfirmController>();
  classes.Add<ShopCoinsConfirmController, ShopCoinsConfirmView, ShopOfferConfirmController, ShopOfferConfirmView>();
  classes.Add<ShopWatchAdController, ShopWatchAdView, ShopNotifController>();

  UiMessageBox::OpenShop = ShopContentController::OpenCategory;
  // Gift rewards take the same path as special packs, but with the confirmation pop-up switched
  // off.
  GiftMessageController::ShowReward = [](const auto& offer, const auto& reward, const auto& previousStatus) {
    SpecialPacksPurchaser::ProcessReward(offer, reward, previousStatus, /*showConfirmPopUp*/ false);
  };

  auto& samples = Lib::Ui::WindowSamples;  // Sample parameters for tools that open a single window.
  auto player = []() -> const Usr::User& { return Player(); };
  // Player() runs when a tool asks for the sample, not during registration. The result points into
  // the player's data, and the chest list needs at least three entries.
  samples["ShopBuyConfirmWindow"] = [=] {
    return ShopBuyConfirmParams{&player().Data.StoreItems["ChestShop"][2], "golden", "ChestShop"};
  };
}

}  // namespace App
