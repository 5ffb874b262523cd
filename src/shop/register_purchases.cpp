/*
 * Registers the components for gem purchases, subscriptions, special deals and the offer wall,
 * then adds sample parameters for two windows. The samples are functions, so translations and
 * player data are read when a sample is requested, not at registration.
 */
#include "data/user.h"
#include "shop/gems_subscription.h"
#include "shop/offer_wall.h"
#include "shop/register.h"
#include "shop/shop_gems_controller.h"
#include "shop/shop_gems_thx_controller.h"
#include "shop/special_deal_window.h"
#include "shop/store_button.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/window_samples.h"

namespace App {

void RegisterPurchases(Engine::World& world) {
  using namespace Ui;
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<ShopGemsController, CollectButton, GemsSubscriptionController, GemsSubscriptionView>();
  classes.Add<VipSubsWindowController, ShopGemsThxController, ShopSpecialDealController, StoreButton>();
  classes.Add<OpenOfferWallButton, OfferWallRewards>();

  auto& samples = Lib::Ui::WindowSamples;  // Sample parameters for tools that open a single window.
  auto player = []() -> const Usr::User& { return Player(); };
  samples["ShopGemsThxWindow"] = [] {
    return ShopGemsThxData{.Description = Lib::Ui::Translate("STR_VIP_RENEWED"),
                           .Title = Lib::Ui::Translate("STR_SUBSCRIPTION"),
                           .Bonnus = 500,
                           .Collect = true};
  };
  // Points into the player's data rather than copying the package, and needs at least six Android
  // packages, whatever the platform.
  samples["VipSubscriptionWindow"] = [=] {
    return VipSubsParam{.Subscription = &player().Data.StorePackages["Android"][5]};
  };
}

}  // namespace App
