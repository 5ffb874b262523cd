#pragma once

#include <functional>
#include <string>

#include "data/reward.h"
#include "data/shop_records.h"
#include "services/iap_manager.h"
#include "shop/shop_item_data.h"

// Shows gems that the server has just credited: they fly to their counter from a window that says thank you.
namespace App::Ui::GemPacksPurchaser {

ShopItemData CreateGemShopItemData(const Db::StorePackage& package, const Lib::Iap::IAPProduct* product);  // Its card.

// Paid for in the store.
void ProcessReward(const std::string& productId, const Db::Reward& reward, std::function<void()> onSeen);
// The day's gems of a subscription. The server is asked here; until it answers nothing else can be done.
void CollectSubscription(const Db::StorePackage& subscription, std::function<void()> onCollected);

}  // namespace App::Ui::GemPacksPurchaser
