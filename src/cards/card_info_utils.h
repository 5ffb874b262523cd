#pragma once

#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "data/cards.h"
#include "data/data.h"

namespace App::Ui {

// What follows from a card for the windows that show it.
namespace CardInfoUtils {
using Usr::Data::CardInfo;

// How many copies the player has, and how many the next level takes.
std::pair<int, int> GetCopiesCount(const Db::UnitDefinition& unitDef, const CardInfo* cardInfo);
int GetStars(const Db::UnitDefinition& unitDef, int level);
inline bool IsMaxed(const CardInfo& card) { return card.Level >= card.MaxLevel(); }

// Those that players may know of: with the ones that it wears; and those that are still to come, in their order.
std::vector<std::string> GetUnlockedPerks(const CardInfo& card);
std::vector<Db::UnitPerk> GetLockedPerks(const Db::UnitDefinition& definition,
                                         std::span<const std::string> unlocked = {});
int GetPerkUnlockedLevel(int perkStars, std::string_view rarity);
}  // namespace CardInfoUtils

// What a unit is worth at a level. -1 is for what only spells have.
namespace StatsUtils {
using Perks = std::span<const std::string>;

bool IsSpell(const Db::UnitDefinition& def);
int GetAttack(const Db::UnitDefinition& def, int level, Perks perks);
int GetHp(const Db::UnitDefinition& def, int level, Perks perks);
float GetSpellHeal(const Db::UnitDefinition& def, int level, Perks perks);
std::string GetTextualMovementSpeed(const Db::UnitDefinition& def);
std::string GetTextualAttackSpeed(const Db::UnitDefinition& def);
float GetCooldown(const Db::UnitDefinition& def, int level);
float GetAoe(const Db::UnitDefinition& def, int level);
float GetSpellDuration(const Db::UnitDefinition& def, int level);
int GetXpReward(const Db::UnitDefinition& def, int fromLevel);
std::string FormatFloat(float value);  // "2.5", "3".
}  // namespace StatsUtils

}  // namespace App::Ui
