#pragma once

#include <functional>
#include <string>

#include "data/reward.h"
#include "data/shop_records.h"
#include "services/iap_manager.h"
#include "shop/shop_item_data.h"

// Presents gems that the player has bought or collected: a window thanks the player, and the gems fly from it to the
// gem counter.
namespace App::Ui::GemPacksPurchaser {

// Describes the card of a gem pack.
ShopItemData CreateGemShopItemData(const Db::StorePackage& package, const Lib::Iap::IAPProduct* product);

// Presents what the player has bought in the store. `onSeen` is called when the player has seen it.
void ProcessReward(const std::string& productId, const Db::Reward& reward, std::function<void()> onSeen);
// Requests and presents the daily gems of a subscription. Touch input is blocked until the server has responded.
void CollectSubscription(const Db::StorePackage& subscription, std::function<void()> onCollected);

}  // namespace App::Ui::GemPacksPurchaser
