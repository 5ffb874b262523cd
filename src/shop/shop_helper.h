#pragma once

#include "shop/shop_card_controller.h"

// What all shelves and windows of the shop do with cards.
namespace App::Ui::ShopHelper {

// From the pool, best the one that showed the same before.
template <class Card = ShopCardController>
Ref<Card> CreateCard(const Ref<Engine::Object>& cardTemplate, const std::string& name);

void TrackShopItemClicked(const ShopCardController& card);
void AddCardGlow(const Ref<Engine::Object>& parent);
Ref<Engine::Object> AddCardLightrays(const Ref<Engine::Object>& parent, float scale = 0.7f);  // Behind it, and not shown yet.
void Restart(const Ref<Engine::Object>& effect);  // Hidden and shown again; none is fine.

}  // namespace App::Ui::ShopHelper
