#pragma once

#include <cstdint>
#include <string>

#include "base/fields.h"

namespace App::Ui {

enum class ItemType { COIN, GEM, CHEST, HERO };
ENUM_NAMES(ItemType, COIN, GEM, CHEST, HERO)

// The data that a card needs to show a shop item. Created by the card's shelf.
struct ShopItemData {
  std::string ID;         // The ID of the store item, the unit or the gem package.
  std::string ShopID;     // The item's list in the game database, such as "CoinShop".
  std::string StoreType;  // The type of a gem package, such as "gems" or "free".
  ItemType Type = ItemType::COIN;
  bool IsFree = false;      // True if the item can be taken for free now.
  bool IsFreeItem = false;  // True if the item is periodically free.
  std::string UnlockAt;     // The mission that unlocks the item.
  std::string Name;
  std::string SpriteIcon;
  std::string Price;  // Formatted by the store. Only set if the item costs real money.
  std::string Bonus;  // The increased amount if there is a bonus, such as "600 coins". `Name` is then crossed out.
  // When the bonus ends, in Unix seconds. 0 means never. The same applies to the other timestamps.
  int64_t BonusTimestamp = 0;
  int Order = 0;
  int HC = 0;
  int HCDiscount = 0;  // The amount that is deducted.
  int64_t HCDiscountTimestamp = 0;
  int SC = 0;
  int SCDiscount = 0;
  int64_t SCDiscountTimestamp = 0;
  bool Vip = false;
};

}  // namespace App::Ui
