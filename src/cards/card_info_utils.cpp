/*
 * Computes the numbers and texts that describe a card, mostly by passing its definition to the
 * formulas in the player's data. Those formulas are reached through Player(), and no result is
 * cached, so a call reflects the data at that moment. The functions for spell-only stats check the
 * unit type first.
 */
#include "cards/card_info_utils.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "data/user.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Db::UnitDefinition;

static const Db::DBUtils& Formulas() { return Player().Data.Utils; }

// A perk is hidden if its name starts with '#'.
static bool IsHidden(std::string_view perk) { return perk.starts_with('#'); }

std::pair<int, int> CardInfoUtils::GetCopiesCount(const UnitDefinition& unitDef, const CardInfo* cardInfo) {
  // Without a card, the player has 0 copies and needs as many as a card at level 1 does.
  if (!cardInfo) return {0, Formulas().GetLevelUpCount(1, unitDef.Rarity)};
  // At the highest level the requirement is 0, which any count satisfies. Callers must therefore
  // check IsMaxed separately before they offer an upgrade, as RefreshUpgrade does.
  return {cardInfo->Count, IsMaxed(*cardInfo) ? 0 : cardInfo->CopiesRequired()};
}

int CardInfoUtils::GetStars(const UnitDefinition& unitDef, int level) {
  return Formulas().GetStarsFromLevel(level, unitDef.Rarity);
}

std::vector<std::string> CardInfoUtils::GetUnlockedPerks(const CardInfo& card) {
  std::vector<std::string> perks = card.UnlockedPerks();
  perks.insert(perks.end(), card.EquippedPerks.begin(), card.EquippedPerks.end());
  std::erase_if(perks, IsHidden);
  return perks;
}

std::vector<Db::UnitPerk> CardInfoUtils::GetLockedPerks(const UnitDefinition& definition,
                                                        std::span<const std::string> unlocked) {
  // Works on a copy, because sorting and erasing must not change the shared definition.
  std::vector<Db::UnitPerk> perks = definition.Perks;
  // A stable sort keeps the definition's order among perks with equal stars: A (2), B (1), C (2)
  // becomes B, A, C.
  std::ranges::stable_sort(perks, {}, &Db::UnitPerk::Star);
  std::erase_if(perks, [&](const Db::UnitPerk& perk) {
    // With the default empty list of unlocked perks, only the hidden ones are removed.
    return IsHidden(perk.Perk) || std::ranges::find(unlocked, perk.Perk) != unlocked.end();
  });
  return perks;
}

int CardInfoUtils::GetPerkUnlockedLevel(int perkStars, std::string_view rarity) {
  return Formulas().GetLevelFromStars(perkStars, rarity);
}

bool StatsUtils::IsSpell(const UnitDefinition& def) { return def.UnitType == "Spell"; }

int StatsUtils::GetAttack(const UnitDefinition& def, int level, Perks perks) {
  // Perks have no influence on a spell's attack, and therefore none on GetSpellHeal either.
  return IsSpell(def) ? Formulas().ScaleSkillAttack(def, level) : Formulas().ScaleAttack(def, level, perks);
}
int StatsUtils::GetHp(const UnitDefinition& def, int level, Perks perks) {
  return Formulas().ScaleHealth(def, level, perks);
}
// A healing spell's attack is the amount of health that it restores per second.
float StatsUtils::GetSpellHeal(const UnitDefinition& def, int level, Perks perks) {
  return IsSpell(def) ? float(GetAttack(def, level, perks)) : -1;
}
std::string StatsUtils::GetTextualMovementSpeed(const UnitDefinition& def) {
  return Lib::Ui::Translate(Formulas().GetUnitSpeedText("Movement", def.MovementSpeed));
}
std::string StatsUtils::GetTextualAttackSpeed(const UnitDefinition& def) {
  return Lib::Ui::Translate(Formulas().GetUnitSpeedText("Attack", def.AttackCooldown + def.AttackSpeed));
}
float StatsUtils::GetCooldown(const UnitDefinition& def, int level) {
  // The level only matters for spells. Other units use the fixed cooldown from their definition.
  return IsSpell(def) ? Formulas().GetSpellCooldown(def, level) : def.Cooldown;
}
float StatsUtils::GetAoe(const UnitDefinition& def, int level) {
  return IsSpell(def) ? Formulas().GetSpellAreaOfEffect(def, level) : -1;
}
float StatsUtils::GetSpellDuration(const UnitDefinition& def, int level) {
  return IsSpell(def) ? Formulas().GetSpellDuration(def, level) : -1;
}
int StatsUtils::GetXpReward(const UnitDefinition& def, int fromLevel) {
  return Formulas().GetLevelUpXpGain(fromLevel, def.Rarity);
}

std::string StatsUtils::FormatFloat(float value) {
  // Rounds before choosing the decimals, so that the choice fits the printed value. 2.96 becomes
  // 3.0 and is printed as "3" rather than "3.0", while 2.54 becomes 2.5 and keeps its decimal.
  float rounded = std::round(value * 10) / 10;
  int decimals = rounded == std::round(rounded) ? 0 : 1;
  return TextUtils::WithDecimalMark(fmt::format("{:.{}f}", rounded, decimals));
}

}  // namespace App::Ui
