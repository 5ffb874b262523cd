#pragma once

#include <functional>
#include <string>

#include "data/reward.h"
#include "data/shop_records.h"
#include "services/iap_manager.h"
#include "shop/shop_item_data.h"

// Presents gems that the player has bought or collected: opens a thank-you window, from which the gems fly to the gem
// counter.
namespace App::Ui::GemPacksPurchaser {

// Returns the data for a gem pack's card.
ShopItemData CreateGemShopItemData(const Db::StorePackage& package, const Lib::Iap::IAPProduct* product);

// Presents a purchase from the store, and calls `onSeen` afterwards.
void ProcessReward(const std::string& productId, const Db::Reward& reward, std::function<void()> onSeen);
// Claims and presents a subscription's daily gems. Blocks touch input until the server has responded.
void CollectSubscription(const Db::StorePackage& subscription, std::function<void()> onCollected);

}  // namespace App::Ui::GemPacksPurchaser
