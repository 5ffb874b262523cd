// Determines which numbers of a perk appear in its description.
#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "data/data.h"
#include "data/globals.h"
#include "ui/text_ext.h"
#include "ui_common/text_utils.h"

namespace App::Ui::TextUtils {
namespace {

using Tokens = Lib::Res::TextManager::Tokens;

enum class NumberFormat {
  Whole,
  Number,
  Percent,       // 0.25 is shown as 25.
  WholePercent,  // 0.255 is truncated to 25.
  Bonus,         // A factor of 1.5 is shown as 50, the increase in percent.
};

struct TokenSource {
  std::string_view token;
  int compositionIndex;  // Index in the perk's "Composition" list, or PerkItself.
  std::string_view member;
  NumberFormat format;
};

struct Rule {
  std::vector<std::string_view> names;  // Perk IDs or perk types.
  std::vector<TokenSource> sources;
};

constexpr int PerkItself = -1;

// Rules for individual perks. Newer perks, whose IDs start with "_", have separate rules.
const std::vector<Rule> newPerks = {
    {{"_ArrowKnee"},
     {{"counter", PerkItself, "Counter", NumberFormat::Whole}, {"ratio", PerkItself, "Ratio", NumberFormat::Bonus}}},
    {{"_Poisoner", "_Poisoner2"}, {{"duration", PerkItself, "Duration", NumberFormat::Number}}},
    {{"_Explode1"}, {{"ratio", PerkItself, "Ratio", NumberFormat::Number}}},
    {{"_Knockback1", "_Knockback2", "_Knockback3"}, {{"distance", PerkItself, "Distance", NumberFormat::Number}}},
    {{"_MindControl"}, {{"value", PerkItself, "Counter", NumberFormat::Whole}}},
};
const std::vector<Rule> oldPerks = {
    {{"In_the_zone"}, {{"value", 0, "Maximum", NumberFormat::Percent}}},
    {{"Needles1", "Rocketeer1", "Rocketeer2", "Rocketeer3"}, {{"value", 1, "Attacks", NumberFormat::Whole}}},
    {{"Mentalist1", "Mentalist2"}, {{"value", 2, "Duration", NumberFormat::Number}}},
    {{"Resurrection1", "Resurrection2"}, {{"value", 2, "HpRatio", NumberFormat::Percent}}},
    {{"Execute", "Execute_2"}, {{"value", 1, "HpTreshold", NumberFormat::Percent}}},
    {{"ZombieMakerOnDeath"}, {{"count", PerkItself, "Count", NumberFormat::Whole}}},
    {{"MassCurseOfLivingDead1", "CurseOfLivingDead1"}, {{"count", PerkItself, "Counter", NumberFormat::Whole}}},
    {{"ZombieCurse1", "ZombieCurse2", "ZombieCurse3", "ZombieCurse4"}, {{"count", 2, "Count", NumberFormat::Whole}}},
};

// Rules for all other perks, by type.
const std::vector<Rule> newTypes = {
    {{"StatusAttack"},
     {{"counter", PerkItself, "Counter", NumberFormat::Whole},
      {"duration", PerkItself, "Duration", NumberFormat::Number}}},
    {{"AoEStatusOnDeath"}, {{"duration", PerkItself, "Duration", NumberFormat::Number}}},
    {{"SelfStatusOnHealthLoss"},
     {{"healthRatio", PerkItself, "HealthRatio", NumberFormat::WholePercent},
      {"duration", PerkItself, "Duration", NumberFormat::Number}}},
};
const std::vector<Rule> oldTypes = {
    {{"FactionKiller", "SizeKiller", "StatusKiller"}, {{"value", PerkItself, "Bonus", NumberFormat::Bonus}}},
    {{"StatusAttack"}, {{"value", PerkItself, "Chance", NumberFormat::Percent}}},
    {{"Revenge", "SelfRessurection", "LifeLeech", "RangedReduction"},
     {{"value", PerkItself, "Ratio", NumberFormat::Percent}}},
    {{"BouncingProjectile"}, {{"value", PerkItself, "Bounces", NumberFormat::Whole}}},
    {{"CriticalHit"},
     {{"chance", PerkItself, "Chance", NumberFormat::Percent}, {"bonus", PerkItself, "Bonus", NumberFormat::Bonus}}},
};

std::string FormatNumber(float value) { return WithDecimalMark(fmt::format("{:.7g}", value)); }

// Deliberately uses single precision, so that a bonus of 1.18 is shown as 17, the number that players are used to.
std::string FormatValue(JsonView value, NumberFormat format) {
  switch (format) {
    case NumberFormat::Whole: return std::to_string(value.Int());
    case NumberFormat::Number: return FormatNumber(value.Float());
    case NumberFormat::Percent: return FormatNumber(value.Float() * 100);
    case NumberFormat::WholePercent: return std::to_string(int(value.Float() * 100));
    case NumberFormat::Bonus: return std::to_string(int(value.Float() * 100) - 100);
  }
  return "";
}

const Rule* FindRule(const std::vector<Rule>& rules, std::string_view name) {
  auto match = std::ranges::find_if(
      rules, [&](const Rule& rule) { return std::ranges::find(rule.names, name) != rule.names.end(); });
  return match == rules.end() ? nullptr : &*match;
}

// Returns the numbers for the placeholders in a description. Numbers that the perk doesn't define are left empty.
Tokens ReadTokens(const Rule& rule, JsonView perk) {
  Tokens tokens;
  for (const TokenSource& source : rule.sources) {
    int index = source.compositionIndex;
    JsonView record = index == PerkItself ? perk : perk["Composition"][size_t(index)];
    JsonView number = record[source.member];
    tokens.emplace_back(source.token, number.IsNull() ? "" : FormatValue(number, source.format));
  }
  return tokens;
}

}  // namespace

std::string GetPerkDescription(const Db::PerkDefinition& perk, std::string_view cardRarity, const Db::Data& data) {
  const Json* construct = data.PerkConstructs.Find(perk.Id);
  if (!construct) return Lib::Ui::Translate(perk.Description);
  const Json& perkData = *construct;
  JsonView spawnStep = perkData["Composition"][2];  // Summons a unit. Only valid for Spawner_1 and ZombieCurse.

  if (perk.Id == "Drummer1")
    return Lib::Ui::Translate(perk.Description, {{"value", FormatNumber(data.Globals.HasteFactor * 100)}});
  if (perk.Id == "Enraged_Aura") {
    auto percent = int(std::nearbyint(data.Globals.EnragedBonusDamageCoef * 100));
    return Lib::Ui::Translate(perk.Description, {{"value", std::to_string(percent - 100)}});
  }
  if (perk.Id == "Spawner_1") {
    return Lib::Ui::Translate(perk.Description,
                              {{"hero", spawnStep["UnitId"].IsText() ? GetUnitName(spawnStep["UnitId"].Text()) : ""}});
  }

  bool isNew = perk.Id.starts_with('_');
  if (const Rule* rule = FindRule(isNew ? newPerks : oldPerks, perk.Id)) {
    Tokens tokens = ReadTokens(*rule, perkData);
    if (perk.Id.starts_with("ZombieCurse")) {
      int bonus = spawnStep["RarityBonus"].IsNull() ? 0 : spawnStep["RarityBonus"].Int();
      tokens.emplace_back("rarity", GetRarityByIndex(bonus + GetIndexByRarity(cardRarity)));
    }
    return Lib::Ui::Translate(perk.Description, tokens);
  }

  std::string type = perkData["Type"].IsText() ? perkData["Type"].Text() : "";
  const Rule* rule = FindRule(isNew ? newTypes : oldTypes, type);
  // Old status attacks without a chance always succeed, so there is no number in their description.
  bool alwaysSucceeds = !isNew && type == "StatusAttack" && perkData["Chance"].IsAbsent();
  if (rule && !alwaysSucceeds) {
    std::string text = Lib::Ui::Translate(perk.Description, ReadTokens(*rule, perkData));
    if (!text.empty()) return text;
  }
  bool isKnown = Lib::Ui::Texts() && Lib::Ui::Texts()->HasText(perk.Description);
  return Lib::Ui::Translate(isKnown ? perk.Description : "STR_SKILL_FALLBACK_DESC");
}

}  // namespace App::Ui::TextUtils
