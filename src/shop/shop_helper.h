#pragma once

#include <functional>

#include "data/reward.h"
#include "services/ad_controller.h"
#include "shop/shop_card_controller.h"

// Functions that the shop's shelves and windows share.
namespace App::Ui::ShopHelper {

// Takes a card from the object pool, preferably the one that has shown the same item before. Its button has no handlers
// yet.
Ref<ShopCardController> CreateCard(const Ref<Engine::Object>& cardTemplate, const std::string& name);

void TrackShopItemClicked(const ShopCardController& card);
// Adds light rays behind the parent's other children. They are hidden at first.
Ref<Engine::Object> AddCardLightrays(const Ref<Engine::Object>& parent, float scale = 0.7f);
void Restart(const Ref<Engine::Object>& effect);  // Hides the effect and shows it again. Null is allowed.
void Bump(const Ref<Engine::Object>& card);       // Makes the card bounce.

// Gives away a free item. Beginners and players without ads get it at once. Others can usually double it by watching an
// ad, and some of them have to watch one even before this offer.
void ClaimFreeItem(Ads::AdPlaces place, std::function<void()> atOnce, std::function<void()> offerDouble);
void OnFreeItemClaimed(const char* what);  // Lessons wait for the event that this sends, such as "FreeChestCollected".

// Call UserSnapshot::Save before the request, so that the chest can show which cards are new.
void OpenChest(const std::vector<Db::Reward>& rewards, const std::string& chestVisual);

}  // namespace App::Ui::ShopHelper
