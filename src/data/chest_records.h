#pragma once

#include <string>
#include <vector>

#include "base/fields.h"

namespace App::Db {

struct SlotChestDefinition {
  std::string ChestId;
  std::string ChestType;
  std::string Name;
  std::string Description;
  int MinSC = 0;
  int MaxSC = 0;
  int MinHC = 0;
  int MaxHC = 0;
  int PriceSC = 0;
  int PriceHC = 0;
  int DiscountSC = 0;  // Subtracted from the price.
  int DiscountHC = 0;
  int SpeedUpCostHC = 0;
  int Hours = 0;  // The time needed to unlock the chest in a slot.
  int AdSpeedupTimeM = 0;
  int AdWatchesAvailable = 0;
  int Stars = 0;
  FIELDS(ChestId, ChestType, Name, Description, MinSC, MaxSC, MinHC, MaxHC, PriceSC, PriceHC, DiscountSC, DiscountHC,
         SpeedUpCostHC, Hours, AdSpeedupTimeM, AdWatchesAvailable, Stars)
};

// One entry in a chest's contents: a card, or a list to draw a card from, and the number of copies.
struct ChestItemList {
  std::string ItemList;  // The id of a list or a card.
  int MinAmount = 0;
  int MaxAmount = 0;
  float IncludeChance = 0;
  FIELDS(ItemList, MinAmount, MaxAmount, IncludeChance)

  bool IsGuaranteed() const { return IncludeChance >= 0.999f; }
};

struct ItemListInfo {
  std::string RarityHint;  // The rarity of the cards in the list.
  FIELDS(RarityHint)
};

// The cards of one rarity in a chest.
struct ChestHint {
  int Guaranteed = 0;   // The guaranteed number of cards.
  bool Chance = false;  // True if none are guaranteed, but the chest can contain some.
};

struct ClanChestTier {
  int Victories = 0;
  std::string ChestId;
  FIELDS(Victories, ChestId)
};

// The rules for requesting and donating cards of one rarity in a clan.
struct ClanDonationDefinition {
  int CooldownHours = 0;
  int DailyLimit = 0;
  int DonationAmount = 0;
  int RequestAmount = 0;
  int RewardSC = 0;
  FIELDS(CooldownHours, DailyLimit, DonationAmount, RequestAmount, RewardSC)
};

// An arena league, for players with Start to End trophies.
struct LeagueDefinition {
  std::string Arena;
  std::string League;
  int Start = 0;
  int End = 0;
  int TrophyReward = 0;
  int MedalReward = 0;
  std::string ArenaName;
  std::string LeagueName;
  std::string LeagueVictoryCard;
  std::string LeagueVictoryCardAmount;
  std::string LeagueVictoryChest;
  std::string LeagueVictoryChestAmount;
  std::string GoldenChest;
  int GoldenChestAmount = 0;
  std::string SilverChest;
  int SilverChestAmount = 0;
  std::string WoodenChest;
  int WoodenChestAmount = 0;
  FIELDS(Required(Arena), League, Start, End, TrophyReward, MedalReward, ArenaName, LeagueName, LeagueVictoryCard,
         LeagueVictoryCardAmount, LeagueVictoryChest, LeagueVictoryChestAmount, GoldenChest, GoldenChestAmount,
         SilverChest, SilverChestAmount, WoodenChest, WoodenChestAmount)
};

// A feature, such as clans, that is unlocked in a map league.
struct LeagueUnlock {
  std::string UnlockType;
  std::string UnlockId;
  FIELDS(UnlockType, UnlockId)
};

// One step of a price that rises each time the player pays it, such as the price of retrying a lost battle.
struct CumulativeCost {
  std::string Type;
  float Coef = 0;
  int DirectHC = 0;
  int DirectSC = 0;
  FIELDS(Type, Coef, DirectHC, DirectSC)
};

}  // namespace App::Db
