#include "shop/gems_subscription.h"
#include "shop/offer_wall.h"
#include "shop/register.h"
#include "shop/shop_gems_controller.h"
#include "shop/shop_gems_thx_controller.h"
#include "shop/special_deal_window.h"

namespace App {

void RegisterPurchases(Engine::World& world) {
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<Ui::ShopGemsController>("ShopGemsController");
  classes.Add<Ui::CollectButton>("CollectButton");
  classes.Add<Ui::GemsSubscriptionController>("GemsSubscriptionController");
  classes.Add<Ui::GemsSubscriptionView>("GemsSubscriptionView");
  classes.Add<Ui::VipSubsWindowController>("VipSubsWindowController");
  classes.Add<Ui::ShopGemsThxController>("ShopGemsThxController");
  classes.Add<Ui::ShopSpecialDealController>("ShopSpecialDealController");
  classes.Add<Ui::OpenOfferWallButton>("OpenOfferWallButton");
  classes.Add<Ui::OfferWallRewards>("OfferWallRewards");
}

}  // namespace App
