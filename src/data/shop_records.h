#pragma once

#include <string>
#include <vector>

#include "base/fields.h"

namespace App::Db {

struct StoreItem {
  std::string Name;
  std::string Type;
  std::string Value;     // What the player gets, such as a type of chest.
  std::string VipValue;  // What VIPs get instead. Only used for the free chest.
  int Amount = 0;
  int Order = 0;
  std::string IconName;
  std::string Unlock;
  int HC = 0;
  int SC = 0;
  // Players pay the reduced price as long as a discount is set. The timestamps only determine how long the shop
  // displays the discount.
  int HCDiscount = 0;
  int SCDiscount = 0;
  int64_t HCDiscountTimestamp = 0;
  int64_t SCDiscountTimestamp = 0;
  int Bonus = 0;
  int64_t BonusTimestamp = 0;
  FIELDS(Name, Type, Value, VipValue, Amount, Order, IconName, Unlock, HC, SC, HCDiscount, SCDiscount,
         HCDiscountTimestamp, SCDiscountTimestamp, Bonus, BonusTimestamp)
};

// A product that the shop sells for real money, such as gems, or the free gems (type "free").
struct StorePackage {
  std::string ID;  // The product id in the store.
  std::string Type;
  std::string Name;
  std::string IconName;
  int GemAmount = 0;
  int BonusGems = 0;
  bool DisplayedInShop = false;
  FIELDS(ID, Type, Name, IconName, GemAmount, BonusGems, DisplayedInShop)
};

struct SummonerGearDefinition {
  std::string ID;
  std::string Type;  // The part of the body it is worn on, or "bodyId" for a skin that replaces the whole body.
  std::string Icon;
  int SC = 0;
  int HC = 0;
  int Order = 0;
  bool InShop = false;
  FIELDS(ID, Type, Icon, SC, HC, Order, InShop)
};

struct StartingGearItem {
  std::string Type;
  std::string Value;
  int Amount = 0;
  FIELDS(Type, Value, Amount)
};

}  // namespace App::Db
