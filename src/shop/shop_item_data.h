#pragma once

#include <cstdint>
#include <string>

#include "base/fields.h"

namespace App::Ui {

enum class ItemType { COIN, GEM, CHEST, HERO };
ENUM_NAMES(ItemType, COIN, GEM, CHEST, HERO)

// What one card of the shop shows and sells. Its shelf makes it.
struct ShopItemData {
  std::string ID;         // Of the store item, the unit or the package of gems.
  std::string ShopID;     // Its list in the game database, "CoinShop".
  std::string StoreType;  // Of a package of gems.
  ItemType Type = ItemType::COIN;
  bool IsFree = false;      // It can be taken now.
  bool IsFreeItem = false;  // It's one of those that the shop gives away now and then.
  std::string UnlockAt;     // The mission before which it can't be had.
  std::string Name;
  std::string SpriteIcon;
  std::string Price;           // In the store's own words, when it costs real money.
  std::string Bonus;           // "600 coins" in place of the name.
  int64_t BonusTimestamp = 0;  // Until when, in Unix seconds; 0 is for ever. So are all of these.
  int Order = 0;
  int HC = 0;
  int HCDiscount = 0;  // What is taken off.
  int64_t HCDiscountTimestamp = 0;
  int SC = 0;
  int SCDiscount = 0;
  int64_t SCDiscountTimestamp = 0;
  bool Vip = false;
};

}  // namespace App::Ui
