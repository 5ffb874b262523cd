/*
 * Fills the rows of a unit's stat list, shows the ones that apply and shades every second visible
 * row. Init hides all rows, writes the values, activates the rows that fit the unit or spell, and
 * colors them last, because the shading depends on which rows are visible. Each row remembers
 * whether its last SetValues call changed the text. PlayStatsChangedAnim reads these flags, so it
 * highlights what differs between the last two fills.
 */
#include "cards/stats_controller.h"

#include <fmt/format.h>

#include <initializer_list>

#include "cards/card_info_utils.h"
#include "data/spell_kinds.h"
#include "data/user.h"
#include "ui/game.h"
#include "ui/resource_lists.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"
#include "ui_common/ui_utils.h"

namespace App::Ui {

using Db::UnitDefinition;
using Lib::Ui::UiManager;
using StatsUtils::FormatFloat;

// A single stat

void StatItemView::SetValues(const std::string& value, const std::string& change) {
  // Compare before the text is overwritten: the label itself is the only store of the old value.
  mainValueChanged = Value->Text() != value;
  Value->SetText(value);
  bool hasChange = !change.empty() && change != "0" && change != "-0";  // "-0" is a small decrease after rounding.
  UpgradedValue->SetEnabled(hasChange);
  // A negative change brings its own sign, so it only gets a space: "-0.5" becomes " -0.5", while
  // "20" becomes " +20".
  if (hasChange) UpgradedValue->SetText((change.starts_with('-') ? " " : " +") + change);
}

// Does nothing for a row that has no such icon. A null sprite deactivates the icon's object, and a
// later sprite activates it again.
static void SetIcon(const Ref<Engine::Image>& icon, Ref<const Engine::Sprite> sprite) {
  if (!icon) return;
  icon->Owner()->SetActive(bool(sprite));
  if (sprite) icon->SetSprite(sprite);
}
void StatItemView::SetRightIcon(Ref<const Engine::Sprite> sprite) { SetIcon(RightIcon, sprite); }
void StatItemView::SetLeftIcon(Ref<const Engine::Sprite> sprite) { SetIcon(LeftIcon, sprite); }

void StatItemView::ShowBackground(bool show) {
  if (Ref<Engine::Image> background = Get<Engine::Image>()) background->SetEnabled(show);
}

// All stats

void StatsController::Init(const UnitDefinition& definition, const Usr::Data::CardInfo* card, bool canDoUpgrade,
                           bool isEnemyUnit) {
  // FilterStatViews only ever activates rows, so without this step the rows of the previous unit
  // would stay visible.
  for (const Ref<Engine::Object>& row : Owner()->Children()) row->SetActive(false);
  SetStatsForUnit(definition, card, canDoUpgrade);
  // Without a card, for an enemy's unit or at the highest level, the XP stays 0, which keeps the
  // XP row hidden.
  bool canLevelUp = card && !isEnemyUnit && !CardInfoUtils::IsMaxed(*card);
  int xp = canLevelUp ? StatsUtils::GetXpReward(definition, card->Level) : 0;
  if (xp > 0) XpItem->SetValues(TextUtils::GetNumberWithSpacing(xp));
  FilterStatViews(definition, xp);
  ColorLines();
}

// Writes all rows except XP, including those that FilterStatViews leaves hidden. A unit without a
// card is shown at level 1 with default perks.
void StatsController::SetStatsForUnit(const UnitDefinition& def, const Usr::Data::CardInfo* card, bool canDoUpgrade) {
  int level = card ? card->Level : 1;
  StatsUtils::Perks perks;
  if (card) perks = card->EquippedPerks;
  std::string secondsUnit = Lib::Ui::Translate("STR_SECOND_S");

  FactionItem->SetValues(TextUtils::GetUnitFaction(def.Faction));
  ClassItem->SetValues(UiHelper::GetUnitClassName(def.UnitType));
  ClassItem->SetRightIcon(UiHelper::GetUnitClassIcon(*UiManager::Current()->Resources, def.UnitType));
  MovementSpeedItem->SetValues(StatsUtils::GetTextualMovementSpeed(def));
  AttackSpeedItem->SetValues(StatsUtils::GetTextualAttackSpeed(def));

  // `valueAt` returns the stat at a given level. If it is 500 now and 520 at the next level, the
  // change is 20, shown as " +20". Level + 1 is only looked up if `canDoUpgrade` is true;
  // otherwise the empty string hides the change.
  auto showInteger = [&](StatItemView& row, auto valueAt) {
    int current = valueAt(level);
    row.SetValues(TextUtils::GetNumberWithSpacing(current),
                  canDoUpgrade ? TextUtils::GetNumberWithSpacing(valueAt(level + 1) - current) : "");
  };
  showInteger(*AttackItem, [&](int atLevel) { return StatsUtils::GetAttack(def, atLevel, perks); });
  showInteger(*HpItem, [&](int atLevel) { return StatsUtils::GetHp(def, atLevel, perks); });

  // Only the value gets the unit. SetValues compares the change with "0" and "-0", so with a unit
  // attached, a stat that stays the same would be shown as a change.
  auto showDecimal = [&](StatItemView& row, const std::string& unit, auto valueAt) {
    float current = valueAt(level);
    row.SetValues(FormatFloat(current) + unit, canDoUpgrade ? FormatFloat(valueAt(level + 1) - current) : "");
  };
  showDecimal(*CooldownItem, secondsUnit, [&](int atLevel) { return StatsUtils::GetCooldown(def, atLevel); });
  showDecimal(*DurationItem, secondsUnit, [&](int atLevel) { return StatsUtils::GetSpellDuration(def, atLevel); });
  showDecimal(*AoeItem, "", [&](int atLevel) { return StatsUtils::GetAoe(def, atLevel); });
  showDecimal(*HealItem, "", [&](int atLevel) { return StatsUtils::GetSpellHeal(def, atLevel, perks); });
}

// Relies on Init having hidden all rows. Groups may overlap, since activating a row twice has no
// further effect.
void StatsController::FilterStatViews(const UnitDefinition& def, int xpGained) {
  auto showItems = [](std::initializer_list<Ref<StatItemView>> items) {
    for (const auto& item : items) item->SetActive(true);
  };
  using Db::SpellKind;
  showItems({FactionItem, ClassItem});
  bool isSpell = StatsUtils::IsSpell(def);
  if (!isSpell) showItems({AttackItem, HpItem, MovementSpeedItem, AttackSpeedItem});
  // Which of the remaining rows are visible depends on the spell. For units, it's only the cooldown.
  unsigned visibleRows = isSpell ? SpellKind::OfCard(def.PrototypeId).Page : unsigned(SpellKind::Cooldown);
  // `visibleRows` is a set of bits, so one spell can show several rows, such as attack and area.
  // For a unit only the cooldown bit is set, and its attack row has already been shown above.
  if (visibleRows & SpellKind::Attack) showItems({AttackItem});
  if (visibleRows & SpellKind::Heal) showItems({HealItem});
  if (visibleRows & SpellKind::Duration) showItems({DurationItem});
  if (visibleRows & SpellKind::Area) showItems({AoeItem});
  // Random decks can have their own cooldown, which is used instead of the cards' cooldowns.
  if (visibleRows & SpellKind::Cooldown && !Player().Data.RandomDecks.Enabled) showItems({CooldownItem});
  if (xpGained > 0) showItems({XpItem});
}

// Alternates over visible stat rows only. If the second of four rows is hidden, the first and the
// fourth are shaded, and the third is not.
void StatsController::ColorLines() {
  bool isShaded = true;
  for (const Ref<Engine::Object>& row : Owner()->Children()) {
    Ref<StatItemView> item = row->Get<StatItemView>();
    if (!item || !row->IsActiveSelf()) continue;
    item->ShowBackground(isShaded);
    isShaded = !isShaded;
  }
}

// The pause comes after each highlighted row, so skipped rows cause no delay. The flags are not
// reset here: without new values, a second call highlights the same rows again.
Engine::Coroutine StatsController::PlayStatsChangedAnim() {
  constexpr float pause = 0.15f;
  for (const Ref<Engine::Object>& row : Owner()->Children()) {
    Ref<StatItemView> item = row ? row->Get<StatItemView>() : nullptr;
    if (!item || !item->IsActive() || !item->HasValueChanged()) continue;
    item->PlayNewValueEffect();
    co_await Engine::Seconds(pause);
  }
}

}  // namespace App::Ui
