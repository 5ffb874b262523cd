/*
 * Answers questions about cards from the game database and the player's profile, and supplies the
 * comparers and filters for lists of cards. The functions that return Units scan the unit table
 * through FindUnits and differ only in their condition and, for chapters, in a final sort.
 * Comparers are nested: each one ranks two cards by its own key and asks its secondary comparer
 * only on a tie. A filter is a predicate that CardFilter::Filter turns into shown and hidden
 * objects.
 */
#include "cards/card_utils.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/text.h"
#include "cards/card_controller.h"
#include "common/experimentation.h"
#include "data/chest_records.h"
#include "data/user.h"
#include "progress/world_map_utils.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Db::UnitDefinition;
using Usr::Data::CardInfo;

// The two strings aren't interchangeable: "Spell" is compared with a unit's type, "Spells" with
// the name of a panel.
constexpr std::string_view SpellType = "Spell", SpellPanel = "Spells";

// Units with the ID prefix "MB_" aren't cards that players can own.
static bool IsPlayerCard(const UnitDefinition& unit) { return unit.InTheGame && !unit.Id.starts_with("MB_"); }

template <class Condition>
static CardUtils::Units FindUnits(Condition meetsCondition) {
  // Holds pointers instead of copies, so a result must not outlive the unit table. The order is
  // that of the table, so callers that need another one have to sort.
  CardUtils::Units found;
  for (const auto& [id, unit] : Player().Data.Units) {
    if (meetsCondition(unit)) found.push_back(&unit);
  }
  return found;
}

// Compares only IDs, so a changed level doesn't count as a difference, but the same cards in other
// slots do. {A, B} equals {A, B, C}, because only two slots are compared, and an empty list equals
// any team.
bool CardUtils::IsTeamEqual(const Team& unitInfos1, const Team& unitInfos2) {
  size_t count = std::min({unitInfos1.size(), unitInfos2.size(), size_t{Usr::Data::CardTeams::MaxInTeam}});
  for (size_t i = 0; i < count; i++) {
    const CardInfo *first = unitInfos1[i], *second = unitInfos2[i];
    // If a slot is empty, compares the pointers: two empty slots are the same, an empty and a
    // filled one aren't. This also keeps null from being dereferenced.
    bool areSame = first && second ? first->Id == second->Id : first == second;
    if (!areSame) return false;
  }
  return true;
}

std::vector<std::string> CardUtils::GetUnitsId(const Team& unitInfos) {
  std::vector<std::string> ids;
  // An empty slot becomes an empty string, so that each ID keeps the index of its slot. Skipping
  // it would move all later cards forward in the saved team.
  for (const CardInfo* info : unitInfos) ids.push_back(info ? info->Id : "");
  return ids;
}

bool CardUtils::IsCardInTeam(std::string_view unitId, int teamIndex) {
  return Player().Profile.Cards.IsCardInParty(unitId, teamIndex);
}
bool CardUtils::IsCardOwned(std::string_view cardId) { return Player().FindCard(cardId) != nullptr; }
bool CardUtils::IsQuestClaimed(std::string_view questId) {
  const auto& claimed = Player().Profile.QuestProgress.Claimed;
  return std::ranges::find(claimed, questId) != claimed.end();
}

std::string CardUtils::GetFactionPanelForCard(const UnitDefinition& unitDef) {
  return unitDef.UnitType == SpellType ? std::string(SpellPanel) : unitDef.Faction;
}

// Has to agree with GetFactionPanelForCard, which puts a spell into the spell panel even if it has
// a faction. Otherwise, a new card could be counted on a panel that doesn't show it.
CardUtils::Units CardUtils::GetUnitDefsForFactionPanel(std::string_view panelName) {
  return panelName == SpellPanel ? GetSpells() : GetUnitsFromFactionIgnoreSpells(panelName);
}

CardUtils::Units CardUtils::GetSpells() {
  return FindUnits([](const UnitDefinition& unit) { return IsPlayerCard(unit) && unit.UnitType == SpellType; });
}

// Includes the faction's spells, unlike GetUnitsFromFactionIgnoreSpells.
CardUtils::Units CardUtils::GetUnitsFromFaction(std::string_view factionName) {
  return FindUnits([&](const UnitDefinition& unit) { return IsPlayerCard(unit) && unit.Faction == factionName; });
}

CardUtils::Units CardUtils::GetUnitsFromFactionIgnoreSpells(std::string_view factionName) {
  return FindUnits([&](const UnitDefinition& unit) {
    return IsPlayerCard(unit) && unit.Faction == factionName && unit.UnitType != SpellType;
  });
}

CardUtils::Units CardUtils::GetInventoryUnitDefs(bool inventoryOnly, int teamIndex) {
  return FindUnits([&](const UnitDefinition& unit) {
    // Ownership isn't checked, so cards that the player still lacks are returned too. `teamIndex`
    // has no effect unless `inventoryOnly` is true.
    return IsPlayerCard(unit) && !(inventoryOnly && IsCardInTeam(unit.Id, teamIndex));
  });
}

CardUtils::Units CardUtils::GetUnitsUnlockedInLeague(int leagueIndex) {
  int league = leagueIndex + 1;  // UnlockedInLeague counts from 1.
  return FindUnits([&](const UnitDefinition& unit) { return unit.InTheGame && unit.UnlockedInLeague == league; });
}

CardUtils::Units CardUtils::GetHeroUnlocksInChapter(int chapter) {
  std::string prefix = fmt::format("l{:02}", chapter);  // UnlockedInGame is a mission, such as "l02_t01_pve03".
  // The two digits in the prefix keep chapters apart: with "l1" instead of "l01", chapter 1 would
  // also match missions of chapter 10. Units without a mission never match.
  Units units =
      FindUnits([&](const UnitDefinition& unit) { return unit.InTheGame && unit.UnlockedInGame.starts_with(prefix); });
  CardSorter::Sort(units, CardSorter::RarityComparer(CardSorter::NameComparer()));
  return units;
}

std::string CardUtils::GetHeroMissionUnlockTxt(const CardController& card) {
  if (!card.Definition() || !Player().HasFeature(Experimentation::LandingScreen)) return "";
  const std::string& mission = card.Definition()->UnlockedInGame;  // Empty for cards that are available from the start.
  // The order is raised by one for display: 4 becomes mission 5, while -1 becomes 0 and is
  // rejected below. Cards without a mission use number 1 and count as won.
  int missionNumber = mission.empty() ? 1 : Map::WorldMapUtils::GetMainMissionAbsoluteOrder(mission) + 1;
  if (missionNumber < 1) return "";  // The mission isn't on the map's path, so it has no number.
  bool isWon = mission.empty() || Player().IsMissionFinished(mission);
  return Lib::Ui::Translate(isWon ? "STR_HERO_IN_CHESTS" : "STR_HERO_UNLOCKS",
                            {{"value", std::to_string(missionNumber)}});
}

std::vector<Db::LeagueUnlock> CardUtils::GetLeagueUnlocks(int league) {
  const auto* unlocks = Player().Data.LeagueUnlocks.Find(league);
  return unlocks ? *unlocks : std::vector<Db::LeagueUnlock>{};
}

int CardUtils::GetLeagueForUnlockedItem(std::string_view itemId) {
  for (const auto& [league, unlocks] : Player().Data.LeagueUnlocks) {
    // If several leagues unlock the item, the first one in the table's order is returned.
    if (std::ranges::find(unlocks, itemId, &Db::LeagueUnlock::UnlockId) != unlocks.end()) return league;
  }
  return -1;
}

// Sorting

namespace {

// Returns the index of `name`, or -1 if it is unknown. Unknown names are therefore sorted first.
template <size_t count>
int FindIndex(const std::string_view (&names)[count], std::string_view name) {
  auto found = std::ranges::find(names, name);
  return found == std::end(names) ? -1 : int(found - std::begin(names));
}

template <class Value>
int Compare(const Value& a, const Value& b) {
  // Needs only operator<. Swapping the arguments flips the sign, which LevelComparer uses to sort
  // downwards.
  return a < b ? -1 : b < a ? 1 : 0;
}

// Returns `result`, or the result of the secondary comparer if `result` is 0.
template <class Comparer, class Card>
int ResolveTie(int result, const Comparer& secondary, const Card& a, const Card& b) {
  // `secondary` is an empty std::function by default, and calling that would throw. Without it, a
  // tie stays 0.
  return result || !secondary ? result : secondary(a, b);
}

int CompareRarities(const UnitDefinition& a, const UnitDefinition& b) {
  // A rarity's rank is its position in Db::Rarities, so reordering that array changes how cards
  // are sorted. Two unknown rarities both get -1 and therefore tie.
  return Compare(FindIndex(Db::Rarities, a.Rarity), FindIndex(Db::Rarities, b.Rarity));
}

template <class Cards, class Comparer>
void StableSort(Cards& cards, const Comparer& sorter) {
  // Cards that tie keep their previous order. The pointers are dereferenced unchecked, so a Team
  // with empty slots must not be sorted, although its type fits.
  std::ranges::stable_sort(cards, [&](const auto* a, const auto* b) { return sorter(*a, *b) < 0; });
}

}  // namespace

CardSorter::Comparer CardSorter::NameComparer() {
  return [](const UnitDefinition& a, const UnitDefinition& b) {
    std::strong_ordering order =
        Extensions::CompareAlphabetically(TextUtils::GetUnitName(a.Name), TextUtils::GetUnitName(b.Name));
    return order < 0 ? -1 : order > 0 ? 1 : 0;
  };
}

CardSorter::Comparer CardSorter::RarityComparer(Comparer secondary) {
  // Captures `secondary` by value, because the returned comparer outlives this call.
  return [=](const UnitDefinition& a, const UnitDefinition& b) {
    return ResolveTie(CompareRarities(a, b), secondary, a, b);
  };
}

CardSorter::Comparer CardSorter::FractionComparer(Comparer secondary) {
  return [=](const UnitDefinition& a, const UnitDefinition& b) {
    return ResolveTie(Compare(FindIndex(Db::Factions, a.Faction), FindIndex(Db::Factions, b.Faction)), secondary, a, b);
  };
}

CardSorter::CardComparer CardSorter::RarityComparer2(Comparer secondary, bool opposite) {
  return [=](const CardInfo& a, const CardInfo& b) {
    int result = CompareRarities(a.Definition(), b.Definition());
    // `opposite` reverses only the rarities. Ties are still broken in the secondary comparer's
    // normal order, for example by name from A to Z.
    return ResolveTie(opposite ? -result : result, secondary, a.Definition(), b.Definition());
  };
}

CardSorter::CardComparer CardSorter::LevelComparer(CardComparer secondary) {
  // `b` comes first to sort downwards: for levels 7 and 3, Compare(3, 7) returns -1, which puts
  // level 7 in front.
  return [=](const CardInfo& a, const CardInfo& b) { return ResolveTie(Compare(b.Level, a.Level), secondary, a, b); };
}

void CardSorter::Sort(CardUtils::Units& cards, const Comparer& sorter) { StableSort(cards, sorter); }
void CardSorter::Sort(std::vector<const CardInfo*>& cards, const CardComparer& sorter) { StableSort(cards, sorter); }

CardFilter::BaseCardFilter CardFilter::ClassTypeFilter(std::vector<std::string> classes) {
  // The filter owns its list, so it can be kept after the caller's list is gone. An empty list
  // rejects every card.
  return [classes = std::move(classes)](const CardController& card) {
    return card.Definition() && std::ranges::find(classes, card.Definition()->UnitType) != classes.end();
  };
}

void CardFilter::Filter(std::span<const Ref<CardController>> cards, const BaseCardFilter& filter) {
  // Also shows cards that pass, so a new filter replaces the previous one without a reset. Filters
  // applied one after another don't add up.
  for (const Ref<CardController>& card : cards) card->Owner()->SetActive(filter(*card));
}

}  // namespace App::Ui
