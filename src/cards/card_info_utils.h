#pragma once

#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "data/cards.h"
#include "data/data.h"

namespace App::Ui {

// Computes the card details that are shown in windows, such as stars and perks.
namespace CardInfoUtils {
using Usr::Data::CardInfo;

// Returns the number of copies that the player has, and the number required for the next level.
std::pair<int, int> GetCopiesCount(const Db::UnitDefinition& unitDef, const CardInfo* cardInfo);
int GetStars(const Db::UnitDefinition& unitDef, int level);
inline bool IsMaxed(const CardInfo& card) { return card.Level >= card.MaxLevel(); }

// Both functions omit hidden perks. The unlocked perks include the card's equipped perks. The locked perks are sorted
// by the number of stars that they require.
std::vector<std::string> GetUnlockedPerks(const CardInfo& card);
std::vector<Db::UnitPerk> GetLockedPerks(const Db::UnitDefinition& definition,
                                         std::span<const std::string> unlocked = {});
int GetPerkUnlockedLevel(int perkStars, std::string_view rarity);
}  // namespace CardInfoUtils

// A card's stats at a certain level. Spell-only stats are -1 for all other cards.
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
std::string FormatFloat(float value);  // Rounds to one decimal place: "2.5" or "3".
}  // namespace StatsUtils

}  // namespace App::Ui
