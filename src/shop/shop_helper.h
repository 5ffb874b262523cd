#pragma once

#include <functional>

#include "data/reward.h"
#include "services/ad_controller.h"
#include "shop/shop_card_controller.h"

// What all shelves and windows of the shop do with cards.
namespace App::Ui::ShopHelper {

// From the pool, best the one that showed the same before. Its button has no listener yet.
Ref<ShopCardController> CreateCard(const Ref<Engine::Object>& cardTemplate, const std::string& name);

void TrackShopItemClicked(const ShopCardController& card);
// Behind all else on it, and not shown yet.
Ref<Engine::Object> AddCardLightrays(const Ref<Engine::Object>& parent, float scale = 0.7f);
void Restart(const Ref<Engine::Object>& effect);  // Hidden and shown again; none is fine.
void Bump(const Ref<Engine::Object>& card);       // It jumps with joy.

// Free things. Beginners simply get them. Later they are offered twice for a film, and some players only get there by
// one.
void ClaimFreeItem(Ads::AdPlaces place, std::function<void()> atOnce, std::function<void()> offerDouble);
void OnFreeItemClaimed(const char* what);  // "FreeChestCollected": lessons wait for it.

// The player as they were is to be saved before the server is asked.
void OpenChest(const std::vector<Db::Reward>& rewards, const std::string& chestVisual);

}  // namespace App::Ui::ShopHelper
