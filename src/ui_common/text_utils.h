#pragma once

#include <string>
#include <string_view>

#include "res/text_manager.h"

namespace App::Db {
class Data;
struct Mission;
struct PerkDefinition;
}  // namespace App::Db

// Translates terms from the game database into the player's language.
namespace App::Ui::TextUtils {

std::string GetChestType(std::string_view chestType);
std::string GetArenaName(const Db::Data& data, std::string_view arenaId);
std::string GetUnitClass(std::string_view unitClass);
std::string GetUnitRarity(std::string_view rarity);
std::string GetRarityByIndex(int index);
int GetIndexByRarity(std::string_view rarity);  // From 0 to 4. Unknown rarities are treated as common.
std::string GetUnitFaction(std::string_view faction);
// Returns `name`, or a placeholder if the player has no name (`name` is empty or equals `id`).
std::string GetPlayerName(const std::string& name, std::string_view id = "");
// Like GetPlayerName, but for the player's own profiles, with the placeholder "You".
std::string GetOwnName(const std::string& name, std::string_view id = "");
std::string GetUnitName(std::string nameKey, int stars = 1);  // Replaces each 1 in the key with the number of stars.
std::string GetUnitDescription(std::string_view descriptionKey);
std::string GetPerkName(std::string_view nameKey);
std::string GetKickReason(std::string_view reason);
std::string GetSpellName(std::string_view spellId);
// Returns the translated name of an enemy summoner. Returns `id` itself for all other IDs.
std::string GetSummonerName(const Db::Data& data, std::string_view id);
// Returns the translated term for a skin if `slotType` is "bodyId", otherwise the one for gear.
std::string GetGearKind(std::string_view slotType);
std::string GetSummonerGearType(std::string_view gearId, std::string_view slotType);
std::string GetMissionName(const Db::Mission& mission);

// Returns the translated description, including the perk's numbers, such as its duration.
std::string GetPerkDescription(const Db::PerkDefinition& perk, std::string_view cardRarity, const Db::Data& data);

std::string StrikeThrough(std::string_view text);
std::string GetNumberWithSpacing(int number);  // "18 450"
// Formats a number such as "2.5" with the decimal mark of the player's language.
std::string WithDecimalMark(std::string_view number);
std::string GetTagForInlineSprite(std::string_view spriteName, int percent);
Lib::Res::TextManager::Tokens GetPrecompiledTextTokens();  // The icons that texts can contain.
// Inserts a string before the extension of a file name, such as ".png". Throws an Error if there is no extension.
std::string InsertBeforeSuffix(std::string_view insertion, std::string_view fileName);

}  // namespace App::Ui::TextUtils
