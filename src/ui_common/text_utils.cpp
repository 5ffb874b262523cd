/*
 * Turns identifiers from the game data into translated text, and formats numbers, inline icons and
 * file names. Most lookups go through a small table that maps a term to a text key, with a
 * fallback key for unknown terms, and then through Translate. Keys that are built or passed in
 * from data are first checked against the loaded texts, so that a missing translation leads to a
 * generic one. The functions keep no state of their own, but the translated results depend on the
 * texts loaded at the time of the call.
 */
#include "ui_common/text_utils.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

#include "data/chest_records.h"
#include "data/data.h"
#include "data/spell_kinds.h"
#include "ui/text_ext.h"

namespace App::Ui::TextUtils {

using Lib::Ui::Texts;
using Lib::Ui::Translate;

namespace {

// A term from the game database, and the text key of its translation.
struct Term {
  // Both views point to string literals in the constexpr tables below, so they stay valid without
  // being copied.
  std::string_view value;
  std::string_view key;
};

// Compares whole values, including upper and lower case: "Tank" matches the term "Tank", but
// "tank" gets the fallback key.
template <size_t Count>
std::string_view FindKey(const Term (&terms)[Count], std::string_view value, std::string_view fallbackKey) {
  auto term = std::ranges::find(terms, value, &Term::value);
  return term == std::end(terms) ? fallbackKey : term->key;
}

// Returns the key of the first term that `value` contains.
template <size_t Count>
std::string_view FindKeyOfPart(const Term (&terms)[Count], std::string_view value, std::string_view fallbackKey) {
  // The order of the table decides when several terms occur in the value, so a longer term must
  // stand before any term that it contains.
  auto match = std::ranges::find_if(terms, [&](const Term& term) { return value.find(term.value) != value.npos; });
  return match == std::end(terms) ? fallbackKey : match->key;
}

// Uses the fallback key both when no texts are loaded and when the loaded texts lack the key.
std::string TranslateOr(std::string_view key, std::string_view fallbackKey) {
  return Translate(Texts() && Texts()->HasText(key) ? key : fallbackKey);
}

// The position in this array is the rarity index that GetIndexByRarity returns, so the order must
// match Db::RarityIndex.
constexpr std::array<std::string_view, 5> rarityKeys = {"STR_COMMON", "STR_RARE", "STR_EPIC", "STR_LEGENDARY",
                                                        "STR_ULTIMATE"};

}  // namespace

std::string GetChestType(std::string_view chestType) {
  // "supermagical" must come before "magical", which is a part of it. Otherwise a super magical
  // chest would get the name STR_CHEST_NAME_MIGHTY.
  static constexpr Term terms[] = {{"silver", "STR_SILVER_CHEST"},       {"golden", "STR_GOLDEN_CHEST"},
                                   {"giant", "STR_CHEST_NAME_MASSIVE"},  {"supermagical", "STR_CHEST_NAME_ALMIGHTY"},
                                   {"magical", "STR_CHEST_NAME_MIGHTY"}, {"clan", "STR_CHEST_NAME_CLAN"},
                                   {"xmas", "STR_CHEST_NAME_XMAS"},      {"easter", "STR_CHEST_NAME_EASTER"}};
  return Translate(FindKeyOfPart(terms, chestType, "STR_CHEST_BRONZE_CHEST"));
}

std::string GetArenaName(const Db::Data& data, std::string_view arenaId) {
  const auto* leagues = data.Leagues.Find(arenaId);
  // An unknown arena and one with an empty list both end here, because front() needs at least one
  // league. The name is taken from the first league.
  if (!leagues || leagues->empty()) throw Error(fmt::format("The arena \"{}\" has no leagues.", arenaId));
  return Translate(leagues->front().ArenaName);
}

std::string GetUnitClass(std::string_view unitClass) {
  static constexpr Term terms[] = {
      {"Tank", "STR_TANK"}, {"Sorcerer", "STR_SORCERER"}, {"Fighter", "STR_FIGHTER"}, {"Wildcard", "STR_WILDCARD"}};
  return Translate(FindKey(terms, unitClass, "STR_RANGER"));
}

int GetIndexByRarity(std::string_view rarity) { return int(Db::RarityIndex(rarity)); }

// The clamp keeps the array access in range: -1 gives the common rarity, and 7 gives STR_ULTIMATE.
std::string GetRarityByIndex(int index) { return Translate(rarityKeys[size_t(std::clamp(index, 0, 4))]); }
std::string GetUnitRarity(std::string_view rarity) { return GetRarityByIndex(GetIndexByRarity(rarity)); }

std::string GetUnitFaction(std::string_view faction) {
  static constexpr Term terms[] = {{"Horde", "STR_HORDE"},     {"Dwarves", "STR_DWARVES"}, {"Elves", "STR_ELVES"},
                                   {"Pirates", "STR_PIRATES"}, {"Robots", "STR_ROBOTS"},   {"Misc", "STR_MISC_FACTION"},
                                   {"Dragons", "STR_DRAGONS"}};
  return Translate(FindKey(terms, faction, "STR_VILLAGERS"));
}

std::string GetPlayerName(const std::string& name, std::string_view id) {
  return name.empty() || name == id ? Translate("STR_NEWCOMER") : name;
}

std::string GetOwnName(const std::string& name, std::string_view id) {
  return name.empty() || name == id ? Translate("STR_YOU") : name;
}

// A card can have a different name for each number of stars: "STR_FOX1", "STR_FOX2" and so on.
std::string GetUnitName(std::string nameKey, int stars) {
  std::string key;
  // Each character 1 is replaced, wherever it stands. With 3 stars, "STR_FOX1" becomes "STR_FOX3",
  // and a key without a 1 stays the same for any number of stars.
  for (char c : nameKey) key += c == '1' ? std::to_string(stars) : std::string(1, c);
  return TranslateOr(key, "STR_HERO_FALLBACK_NAME");
}

std::string GetUnitDescription(std::string_view descriptionKey) {
  return TranslateOr(descriptionKey, "STR_HERO_FALLBACK_DESC");
}
std::string GetPerkName(std::string_view nameKey) { return TranslateOr(nameKey, "STR_SKILL_FALLBACK_NAME"); }

std::string GetKickReason(std::string_view reason) {
  static constexpr Term terms[] = {
      {"INACTIVITY", "STR_KICK_REASON0"}, {"ABUSIVE", "STR_KICK_REASON1"}, {"PERFORMANCE", "STR_KICK_REASON2"}};
  return Translate(FindKey(terms, reason, ""));
}

std::string GetSpellName(std::string_view type) { return Translate(Db::SpellKind::OfType(type).Name); }

std::string GetSummonerName(const Db::Data& data, std::string_view id) {
  const Db::EnemySummonerDefinition* summoner = data.EnemySummoners.Find(id);
  // The ID is returned untranslated if it isn't in the table of enemy summoners, so callers can
  // pass other IDs too.
  return summoner ? Translate(summoner->Name) : std::string(id);
}

std::string GetGearKind(std::string_view slotType) {
  return Translate(slotType == "bodyId" ? "STR_SUMMONER_SKIN" : "STR_SUMMONER_GEAR");
}

std::string GetSummonerGearType(std::string_view gearId, std::string_view slotType) {
  // The key "bodyId" is only a marker for whole skins. It is handled below, before the key reaches
  // Translate.
  static constexpr Term terms[] = {{"hair", "STR_HAIR"},     {"hat", "STR_HAT"},   {"shorts", "STR_SHORTS"},
                                   {"tshirt", "STR_TSHIRT"}, {"logo", "STR_LOGO"}, {"skirt", "STR_SKIRT"},
                                   {"beard", "STR_BEARD"},   {"bodyId", "bodyId"}};
  std::string_view key = FindKeyOfPart(terms, slotType, "");
  if (key == "bodyId") return std::string(gearId);  // There is no translated word for whole skins.
  // Skirts and trousers share a slot.
  if (key == "STR_SKIRT" && gearId.find("skirt") == gearId.npos) key = "STR_TROUSERS";
  return Translate(key);
}

std::string GetMissionName(const Db::Mission& mission) {
  return fmt::format("{} {}", Translate("STR_MISSION"), mission.Order);
}

std::string StrikeThrough(std::string_view text) { return fmt::format("<s>{}</s>", text); }

std::string GetNumberWithSpacing(int number) {
  std::string text = std::to_string(number);
  // Skips the minus sign, so that no space is put directly behind it: "-123" stays as it is.
  int firstDigit = number < 0 ? 1 : 0;
  // Works from right to left, so an inserted space doesn't shift the positions still to come.
  // "1234567" gets a space at position 4, then at position 1, and becomes "1 234 567".
  for (int position = int(text.size()) - 3; position > firstDigit; position -= 3) text.insert(size_t(position), 1, ' ');
  return text;
}

std::string WithDecimalMark(std::string_view number) {
  size_t point = number.find('.');
  // The number is returned unchanged if it has no point or the texts define no decimal mark.
  if (point == number.npos || !Texts() || !Texts()->HasText("STR_DECIMAL_MARK")) return std::string(number);
  return fmt::format("{}{}{}", number.substr(0, point), Translate("STR_DECIMAL_MARK"), number.substr(point + 1));
}

std::string GetTagForInlineSprite(std::string_view spriteName, int percent) {
  return fmt::format("<size={}%><sprite name=\"{}\"></size>", percent, spriteName);
}

Lib::Res::TextManager::Tokens GetPrecompiledTextTokens() {
  Lib::Res::TextManager::Tokens tokens;
  constexpr int iconPercent = 150;  // Relative to the font size.
  // Each token pairs the plain icon name with the tag that displays this sprite at 150 percent.
  for (const char* icon : {"ico_gems", "ico_coins", "ico_time"})
    tokens.emplace_back(icon, GetTagForInlineSprite(icon, iconPercent));
  return tokens;
}

std::string InsertBeforeSuffix(std::string_view insertion, std::string_view fileName) {
  // Searches from the end, so only the last dot counts: inserting "_big" into "a.b.png" gives
  // "a.b_big.png".
  size_t dot = fileName.rfind('.');
  if (dot == fileName.npos) throw Error(fmt::format("Cannot insert {} into {} .Suffix not found", insertion, fileName));
  return fmt::format("{}{}{}", fileName.substr(0, dot), insertion, fileName.substr(dot));
}

}  // namespace App::Ui::TextUtils
