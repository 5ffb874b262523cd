#pragma once

#include <string>
#include <variant>
#include <vector>

#include "ui_common/chest_data.h"
#include "ui_common/chest_params.h"

namespace App::Ui {

// Copies of a unit's card.
struct CardData {
  std::string Name;  // In the player's language.
  int CardsCountObtained = 0;
  std::string CardId;
  std::string Rarity;
  int Level = 1;
  int Stars = 1;
  // The number of copies before the reward: the current number minus CardsCountObtained. Can be negative, because the
  // first copy of a new card isn't counted, and because copies may have been used since the reward.
  int CurrentCardCount = 0;
  int CardsNeededForLevelUp = 0;
  bool New = false;    // The player didn't own the unit before.
  bool Maxed = false;  // The card has reached its highest level.
};

// Coins, gems or XP.
struct ResourceData {
  std::string Name;  // "coin", "gem" or "xp".
  int CardsCountObtained = 0;
  int CurrentCount = 0;  // The amount before the reward.
  // Only for XP: the amount required for each level, starting with the level that CurrentCount belongs to.
  std::vector<int> Levels;
};

// A piece of gear.
struct GearData {
  std::string GearId;
  std::string Type;  // The part of the body where it is worn. "bodyId" is a whole skin.
  std::string Icon;
  std::string Name = "gear";
  int CardsCountObtained = 1;
};

// A card that comes out of a chest.
using ChestRewardData = std::variant<CardData, ResourceData, GearData>;

// Converts a chest's contents into cards. The player's profile must already include them.
namespace ChestRewardDataConverter {
// The result is sorted, with the best cards at the end.
std::vector<ChestRewardData> Convert(const Data::ChestData& chest, const ChestParams& params);
CardData ConvertToCardData(const std::string& unitId, int count, bool isNew);  // Throws an Error for an unknown unit.
GearData ConvertToGearData(const std::string& gearId);
}  // namespace ChestRewardDataConverter

namespace ChestRewardSorter {
int GetPriority(const ChestRewardData& reward);
void Sort(std::vector<ChestRewardData>& rewards);
}  // namespace ChestRewardSorter

}  // namespace App::Ui
