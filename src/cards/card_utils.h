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

// What screens ask about all cards of the game and those of the player.
namespace CardUtils {

using Units = std::vector<const Db::UnitDefinition*>;
using Team = std::vector<const Usr::Data::CardInfo*>;  // None where a slot is empty.

bool IsTeamEqual(const Team& unitInfos1, const Team& unitInfos2);  // As far as both reach.
std::vector<std::string> GetUnitsId(const Team& unitInfos);
bool IsCardInTeam(std::string_view unitId, int teamIndex);
bool IsCardOwned(std::string_view cardId);
bool IsQuestClaimed(std::string_view questId);

// The collection lies in panels: one for each faction, and one for all spells.
std::string GetFactionPanelForCard(const Db::UnitDefinition& unitDef);
Units GetUnitDefsForFactionPanel(std::string_view panelName);
Units GetSpells();
Units GetUnitsFromFaction(std::string_view factionName);
Units GetUnitsFromFactionIgnoreSpells(std::string_view factionName);
Units GetInventoryUnitDefs(bool inventoryOnly, int teamIndex);  // Maybe without those in that team.

// What the player's way brings.
Units GetUnitsUnlockedInLeague(int leagueIndex);                  // Of the map, from 0.
Units GetHeroUnlocksInChapter(int chapter);                       // From 1.
std::string GetHeroMissionUnlockTxt(const CardController& card);  // How to get it; empty when nobody knows.
std::vector<Db::LeagueUnlock> GetLeagueUnlocks(int league);
int GetLeagueForUnlockedItem(std::string_view itemId);  // -1 for none.

}  // namespace CardUtils

// Puts cards in order. Cards that are alike to one comparer go to its secondary one:
//   CardSorter::Sort(units, CardSorter::RarityComparer(CardSorter::NameComparer()));
namespace CardSorter {

using Comparer = std::function<int(const Db::UnitDefinition&, const Db::UnitDefinition&)>;  // -1, 0 or 1.
using CardComparer = std::function<int(const Usr::Data::CardInfo&, const Usr::Data::CardInfo&)>;

Comparer NameComparer();
Comparer RarityComparer(Comparer secondary = {});  // Common first.
Comparer FractionComparer(Comparer secondary = {});
CardComparer RarityComparer2(Comparer secondary = {}, bool opposite = false);
CardComparer LevelComparer(CardComparer secondary = {});  // The highest first.

void Sort(CardUtils::Units& cards, const Comparer& sorter);
void Sort(std::vector<const Usr::Data::CardInfo*>& cards, const CardComparer& sorter);

}  // namespace CardSorter

// Shows only some cards of a list.
namespace CardFilter {

using BaseCardFilter = std::function<bool(const CardController&)>;
BaseCardFilter ClassTypeFilter(std::vector<std::string> classes);  // Of these types of units.
void Filter(std::span<const Ref<CardController>> cards, const BaseCardFilter& filter);

}  // namespace CardFilter

// How far a card is that a quest unlocks.
struct CardUnlockProgress {
  bool IsUnlockAvailable = false;
  bool IsUnlockReady = false;
  int CounterActual = 0;
  int CounterRequired = 0;
  std::string QuestId;
};

}  // namespace App::Ui
