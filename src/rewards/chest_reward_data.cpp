/*
 * Turns the contents of a chest into the sorted list of cards that the reward window releases one
 * by one. Convert handles resources, gear and units in turn, then sorts them. The profile already
 * includes the reward, so earlier amounts are found by subtracting it, and earlier ownership comes
 * from the list of units in the parameters.
 */
#include "rewards/chest_reward_data.h"

#include <algorithm>
#include <array>

#include "cards/base_card_content_loader.h"
#include "data/globals.h"
#include "data/shop_records.h"
#include "data/user.h"
#include "engine/core/world.h"
#include "ui/game.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

CardData ChestRewardDataConverter::ConvertToCardData(const std::string& unitId, int count, bool isNew) {
  const Usr::Data::CardInfo info = BaseCardContentLoader::CreateUnitInfo(unitId);
  const Db::UnitDefinition& unit = info.Definition();
  int stars = info.Stars();
  return {.Name = TextUtils::GetUnitName(unit.Name, stars),
          .CardsCountObtained = count,
          .CardId = unitId,
          .Rarity = unit.Rarity,
          .Level = info.Level,
          .Stars = stars,
          .CurrentCardCount = info.Count - count,  // The count before the reward, which `info` already includes.
          .CardsNeededForLevelUp = info.CopiesRequired(),
          .New = isNew,
          .Maxed = info.Level >= info.MaxLevel()};
}

GearData ChestRewardDataConverter::ConvertToGearData(const std::string& gearId) {
  const auto& gear = Player().Data.SummonerGear;
  auto definition = std::ranges::find(gear, gearId, &Db::SummonerGearDefinition::ID);
  // Unknown gear still gets a card, but with no type or icon.
  if (definition == gear.end()) return {.GearId = gearId};
  return {.GearId = gearId, .Type = definition->Type, .Icon = definition->Icon};
}

static ResourceData CreateXpReward(const Usr::User& player, int xpGained) {
  int level = player.Profile.Level;
  int xpBefore = player.Profile.CurrentXp - xpGained;
  std::vector<int> levels;
  // At the highest level there is no next level to fill, so the list can stay empty.
  if (level < player.Data.Globals.MaxSummonerLevel()) levels.push_back(player.XpToNextLevel());
  // The reward may have raised the player's level. Go back to the level before the reward.
  while (xpBefore < 0 && level > 1) {
    // For example, 100 XP brought the player to level 5 with 30 XP. 30 - 100 = -70, so step back
    // to level 4, whose requirement is at index 3. If that is 80, the player had 10 of 80 XP
    // before, and 80 goes to the front of the list.
    level--;
    levels.insert(levels.begin(), player.Data.UserLevels[size_t(level) - 1].XPNeeded);
    xpBefore += levels.front();
  }
  return {"xp", xpGained, std::max(0, xpBefore), std::move(levels)};
}

std::vector<ChestRewardData> ChestRewardDataConverter::Convert(const Data::ChestData& chest,
                                                               const ChestParams& params) {
  const Usr::User& player = Player();
  std::vector<ChestRewardData> rewards;
  auto addResource = [&](const char* name, int amount, int currentAmount) {
    // Clamped because the player may have spent some since: 120 coins from the chest with 100 left
    // gives 0, not -20.
    if (amount > 0) rewards.push_back(ResourceData{name, amount, std::max(0, currentAmount - amount), {}});
  };
  addResource("coin", chest.SC, player.Profile.SoftCurrency);
  addResource("gem", chest.HC, player.Profile.HardCurrency);
  if (chest.UserXp > 0) rewards.push_back(CreateXpReward(player, chest.UserXp));
  for (const std::string& id : chest.SummonerGear) rewards.push_back(ConvertToGearData(id));

  const std::vector<std::string>& ownedBefore = params.UserStatusData.OwnedUnits;
  auto addCard = [&](const std::string& id, int count) {
    // ConvertToCardData throws for an unknown unit, so check first to keep the chest's other
    // cards.
    if (player.Data.Units.Find(id))
      rewards.push_back(ConvertToCardData(id, count, std::ranges::find(ownedBefore, id) == ownedBefore.end()));
    else
      Engine::World::Current().ReportProblem("A chest contains cards of a unit that isn't in the game database: \"" +
                                             id + "\"");
  };
  for (const auto& [id, count] : chest.Drops) addCard(id, count);
  for (const Db::Reward::Card& card : chest.LeveledCards) addCard(card.Id, card.Count);
  ChestRewardSorter::Sort(rewards);
  return rewards;
}

// Resources come first, then gear, then cards by rarity.
int ChestRewardSorter::GetPriority(const ChestRewardData& reward) {
  constexpr int gearPriority = 3;
  static constexpr std::array<std::string_view, gearPriority> resources = {"coin", "gem", "xp"};
  if (const auto* resource = std::get_if<ResourceData>(&reward))
    return int(std::ranges::find(resources, resource->Name) - resources.begin());
  const auto* card = std::get_if<CardData>(&reward);
  auto rarity = card ? std::ranges::find(Db::Rarities, card->Rarity) : std::end(Db::Rarities);
  // Gear and cards of an unknown rarity get 3, as does a resource with an unknown name. Other
  // cards start at 4, so the rarity at index 2 gets 3 + 1 + 2 = 6.
  return rarity == std::end(Db::Rarities) ? gearPriority : gearPriority + 1 + int(rarity - std::begin(Db::Rarities));
}

void ChestRewardSorter::Sort(std::vector<ChestRewardData>& rewards) {
  // Stable, so rewards of equal priority keep the order in which Convert added them.
  std::ranges::stable_sort(rewards, {}, GetPriority);
}

}  // namespace App::Ui
