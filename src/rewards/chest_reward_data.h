#pragma once

#include <string>
#include <variant>
#include <vector>

#include "ui_common/chest_data.h"
#include "ui_common/chest_params.h"

namespace App::Ui {

// Copies of a unit's card.
struct CardData {
  std::string Name;  // As players read it.
  int CardsCountObtained = 0;
  std::string CardId;
  std::string Rarity;
  int Level = 1;
  int Stars = 1;
  int CurrentCardCount = 0;  // Before the reward. Below 0 when some were used meanwhile.
  int CardsNeededForLevelUp = 0;
  bool New = false;    // The player hadn't got the unit.
  bool Maxed = false;  // No higher level.
};

// Coins, gems or experience.
struct ResourceData {
  std::string Name;  // "coin", "gem" or "xp".
  int CardsCountObtained = 0;
  int CurrentCount = 0;     // Before the reward.
  std::vector<int> Levels;  // What each takes, of experience: the first is the one that CurrentCount lies in.
};

// Something for the summoner to wear.
struct GearData {
  std::string GearId;
  std::string Type;  // Where it is worn; "bodyId" is a whole skin.
  std::string Icon;
  std::string Name = "gear";
  int CardsCountObtained = 1;
};

// One card that comes out of a chest.
using ChestRewardData = std::variant<CardData, ResourceData, GearData>;

// Turns what a chest held into its cards. The player has it all already.
namespace ChestRewardDataConverter {
std::vector<ChestRewardData> Convert(const Data::ChestData& chest, const ChestParams& params);  // The best ones last.
CardData ConvertToCardData(const std::string& unitId, int count, bool isNew);  // An Error for an unknown unit.
GearData ConvertToGearData(const std::string& gearId);
}  // namespace ChestRewardDataConverter

namespace ChestRewardSorter {
int GetPriority(const ChestRewardData& reward);
void Sort(std::vector<ChestRewardData>& rewards);
}  // namespace ChestRewardSorter

}  // namespace App::Ui
