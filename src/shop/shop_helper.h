#pragma once

#include <cstdint>
#include <functional>

#include "data/reward.h"
#include "services/ad_controller.h"
#include "shop/shop_card_controller.h"

// Functions shared by the shop's shelves and windows.
namespace App::Ui::ShopHelper {

// Takes a card from the object pool, preferably one that has shown the same item before. The card's button has no
// handlers yet.
Ref<ShopCardController> CreateCard(const Ref<Engine::Object>& cardTemplate, const std::string& name);

void TrackShopItemClicked(const ShopCardController& card);
// `discountEnd` is in Unix seconds, or 0 if the discount never ends.
bool IsDiscountActive(int discount, int64_t discountEnd);
// Adds light rays behind the parent's other children. The rays are hidden at first.
Ref<Engine::Object> AddCardLightrays(const Ref<Engine::Object>& parent, float scale = 0.7f);
void Restart(const Ref<Engine::Object>& effect);  // Hides the effect and shows it again. Null is allowed.
void Bump(const Ref<Engine::Object>& card);       // Makes the card bounce.

// Gives the player a free item. Calls `claimNow` for players who can't watch ads in the shop, such as beginners. For
// the others, calls `offerToDouble`, which offers twice the amount for watching an ad. Some players have to watch an ad
// before they get this offer.
void ClaimFreeItem(Ads::AdPlaces place, std::function<void()> claimNow, std::function<void()> offerToDouble);
void OnFreeItemClaimed(const char* action);  // Notifies the tutorial with an event such as "FreeChestCollected".

// Shows the contents of a chest that the player has received. Call UserSnapshot::Save before sending the request to the
// server, so that the chest window can show which cards are new.
void OpenChest(const std::vector<Db::Reward>& rewards, const std::string& chestVisual);

}  // namespace App::Ui::ShopHelper
