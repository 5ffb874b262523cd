/*
 * Fills a panel of stat rows that are looked up by name, and decides which rows a card gets.
 * SetRarity first activates the rows that apply to the unit and then colours the rows that are
 * still visible, so the second step depends on the first. SetValue and SetUpgrade each write to
 * one row, and do nothing for a name that isn't in Stats.
 */
#include "cards/card_detail_info.h"

#include <algorithm>

#include "cards/card_info_utils.h"
#include "cards/card_view.h"
#include "data/spell_kinds.h"
#include "ui/text_ext.h"

namespace App::Ui {

// The result points into Stats, so it must not be kept across a change to that vector. If a name
// occurs twice, the first row wins.
const CardDetailInfo::Stat* CardDetailInfo::FindStat(std::string_view name) const {
  auto found = std::ranges::find(Stats, name, &Stat::Name);
  return found == Stats.end() ? nullptr : &*found;
}

void CardDetailInfo::SetRarity(std::string_view rarity, const Db::UnitDefinition& definition) {
  SetupStatsRows(definition);
  std::optional<RaritySettings> colors = CardSettings::GetRaritySettings(rarity);
  int visibleRows = 0;
  for (const Ref<Engine::Object>& row : PnlStats->Children()) {
    Ref<Engine::Image> background = row->Get<Engine::Image>();
    if (!row->IsActiveSelf() || !background) continue;
    // Only visible rows with an image are counted, so hidden rows don't disturb the pattern: the
    // first has 0 % 2 = 0 and gets no background, the second has 1 % 2 = 1 and gets one.
    background->SetEnabled(visibleRows++ % 2 == 1);  // Every other row has a background.
    if (colors) background->Color = colors->Frame;
    // Must follow the line above, which overwrites the alpha together with the colour.
    background->Color.a = 0.5f;
  }
}

void CardDetailInfo::SetupStatsRows(const Db::UnitDefinition& definition) {
  using Db::SpellKind;
  unsigned spellRows = SpellKind::OfCard(definition.PrototypeId).Details;
  bool isSpell = StatsUtils::IsSpell(definition);
  Reset();
  if (isSpell && spellRows == SpellKind::All) return;  // Reset has already shown all rows.
  // Attack is the only stat that both spells and other units can have. A row with a name that
  // isn't listed here is hidden.
  auto hasStat = [&](std::string_view name) {
    if (name == "attack") return !isSpell || spellRows & SpellKind::Attack;
    if (name == "heal") return isSpell && spellRows & SpellKind::Heal;
    if (name == "duration") return isSpell && spellRows & SpellKind::Duration;
    if (name == "aoe") return isSpell && spellRows & SpellKind::Area;
    return !isSpell && (name == "hp" || name == "moveSpeed" || name == "attackSpeed");
  };
  for (const Stat& stat : Stats) {
    if (stat.Row) stat.Row->SetActive(hasStat(stat.Name));
  }
}

void CardDetailInfo::Reset() {
  for (const Stat& stat : Stats) {
    if (stat.Row) stat.Row->SetActive(true);
  }
}

void CardDetailInfo::SetValue(std::string_view name, const std::string& text) {
  if (const Stat* stat = FindStat(name)) stat->Value->SetText(text);
}

void CardDetailInfo::SetValue(std::string_view name, float number) {
  if (const Stat* stat = FindStat(name))
    stat->Value->SetText(StatsUtils::FormatFloat(number) + (stat->Unit.empty() ? "" : Lib::Ui::Translate(stat->Unit)));
}

void CardDetailInfo::SetUpgrade(std::string_view name, float number) {
  const Stat* stat = FindStat(name);
  if (!stat || !stat->Upgrade) return;
  // If lower is better, an improvement is negative, so -0.2 must be shown too. For other stats,
  // only a gain is shown: 5 becomes "+5", while 0 hides the label.
  bool isShown = stat->IsLowerBetter ? number != 0 : number > 0;
  stat->Upgrade->Owner()->SetActive(isShown);
  if (!isShown) return;
  std::string sign = stat->IsLowerBetter ? "" : "+";  // Negative numbers already have a sign.
  std::string unit = stat->Unit.empty() ? "" : Lib::Ui::Translate(stat->Unit);
  stat->Upgrade->SetText(sign + StatsUtils::FormatFloat(number) + unit);
}

}  // namespace App::Ui
