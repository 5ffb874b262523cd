#pragma once

#include <string>
#include <string_view>

#include "res/text_manager.h"

namespace App::Db {
class Data;
struct Mission;
struct PerkDefinition;
}  // namespace App::Db

// What the game database's words are called in the player's language.
namespace App::Ui::TextUtils {

std::string GetChestType(std::string_view chestType);
std::string GetArenaName(const Db::Data& data, std::string_view arenaId);
std::string GetUnitClass(std::string_view unitClass);
std::string GetUnitRarity(std::string_view rarity);
std::string GetRarityByIndex(int index);
int GetIndexByRarity(std::string_view rarity);  // 0 for common and unknown ones, up to 4.
std::string GetUnitFaction(std::string_view faction);
std::string GetPlayerName(const std::string& name, std::string_view id = "");  // All without one are called alike.
std::string GetUnitName(std::string nameKey, int stars = 1);  // Every 1 in the key stands for the stars.
std::string GetUnitDescription(std::string_view descriptionKey);
std::string GetPerkName(std::string_view nameKey);
std::string GetKickReason(std::string_view reason);
std::string GetSpellName(std::string_view spellId);
std::string GetSummonerName(const Db::Data& data, std::string_view id);  // Of those whom one meets, or the id.
std::string GetGearKind(std::string_view slotType);                      // Another summoner, or clothes.
std::string GetSummonerGearType(std::string_view gearId, std::string_view slotType);
std::string GetMissionName(const Db::Mission& mission);

// With the numbers of what the perk does.
std::string GetPerkDescription(const Db::PerkDefinition& perk, std::string_view cardRarity, const Db::Data& data);

std::string StrikeThrough(std::string_view text);
std::string GetNumberWithSpacing(int number);          // "18 450"
std::string WithDecimalMark(std::string_view number);  // "2.5" as the language writes it.
std::string GetTagForInlineSprite(std::string_view spriteName, int percent);
Lib::Res::TextManager::Tokens GetPrecompiledTextTokens();                              // The icons that texts can name.
std::string InsertBeforeSuffix(std::string_view inserted, std::string_view fileName);  // An Error without a suffix.

}  // namespace App::Ui::TextUtils
