#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/ref.h"
#include "data/cards.h"
#include "data/data.h"

namespace App::Ui {

class CardController;

// Looks up cards in the game database and in the player's profile.
namespace CardUtils {

using Units = std::vector<const Db::UnitDefinition*>;
using Team = std::vector<const Usr::Data::CardInfo*>;  // Null for an empty slot.

// Returns true if both teams have the same cards in the same slots. Ignores slots that only one of them has.
bool IsTeamEqual(const Team& unitInfos1, const Team& unitInfos2);
std::vector<std::string> GetUnitsId(const Team& unitInfos);
bool IsCardInTeam(std::string_view unitId, int teamIndex);
bool IsCardOwned(std::string_view cardId);
bool IsQuestClaimed(std::string_view questId);

// The collection consists of panels: one for each faction, and one for all spells.
std::string GetFactionPanelForCard(const Db::UnitDefinition& unitDef);
Units GetUnitDefsForFactionPanel(std::string_view panelName);
Units GetSpells();
Units GetUnitsFromFaction(std::string_view factionName);
Units GetUnitsFromFactionIgnoreSpells(std::string_view factionName);
// Returns all cards that players can own. If `inventoryOnly` is true, omits those in the player's team `teamIndex`.
Units GetInventoryUnitDefs(bool inventoryOnly, int teamIndex);

// What players unlock as they advance.
Units GetUnitsUnlockedInLeague(int leagueIndex);                  // `leagueIndex` is an arena league, counted from 0.
Units GetHeroUnlocksInChapter(int chapter);                       // `chapter` counts from 1.
std::string GetHeroMissionUnlockTxt(const CardController& card);  // Explains how to get the card. Can be empty.
std::vector<Db::LeagueUnlock> GetLeagueUnlocks(int league);       // `league` is a map league, counted from 1.
int GetLeagueForUnlockedItem(std::string_view itemId);  // Returns a map league, or -1 if none unlocks the item.

}  // namespace CardUtils

// Sorts cards. The secondary comparer breaks ties:
//   CardSorter::Sort(units, CardSorter::RarityComparer(CardSorter::NameComparer()));
namespace CardSorter {

using Comparer = std::function<int(const Db::UnitDefinition&, const Db::UnitDefinition&)>;  // Returns -1, 0 or 1.
using CardComparer = std::function<int(const Usr::Data::CardInfo&, const Usr::Data::CardInfo&)>;

Comparer NameComparer();
Comparer RarityComparer(Comparer secondary = {});  // Common cards first.
Comparer FractionComparer(Comparer secondary = {});
CardComparer RarityComparer2(Comparer secondary = {}, bool opposite = false);
CardComparer LevelComparer(CardComparer secondary = {});  // Highest level first.

void Sort(CardUtils::Units& cards, const Comparer& sorter);
void Sort(std::vector<const Usr::Data::CardInfo*>& cards, const CardComparer& sorter);

}  // namespace CardSorter

// Hides all cards in a list that don't pass a filter.
namespace CardFilter {

using BaseCardFilter = std::function<bool(const CardController&)>;
BaseCardFilter ClassTypeFilter(std::vector<std::string> classes);  // Only accepts units of these types.
void Filter(std::span<const Ref<CardController>> cards, const BaseCardFilter& filter);

}  // namespace CardFilter

// The progress of a quest that unlocks a card.
struct CardUnlockProgress {
  bool IsUnlockAvailable = false;
  bool IsUnlockReady = false;
  int CounterActual = 0;
  int CounterRequired = 0;
  std::string QuestId;
};

}  // namespace App::Ui
