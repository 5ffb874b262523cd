#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "data/chest_records.h"
#include "data/event_records.h"
#include "ui_common/time_utils.h"

// How the player stands in the arena. Its leagues count from 0, unlike those of the map.
namespace App::Ui {

namespace ArenaUtils {
int GetCurrentLeagueIndex(std::string_view arenaId);
int GetHighestLeagueIndex(std::string_view arenaId);
int GetTrophies(std::string_view arenaId);
const std::vector<Db::LeagueDefinition>& GetLeaguesDefinition(std::string_view arenaId);  // An Error for no such arena.
const Db::LeagueDefinition* GetLeagueDefinition(std::string_view arenaId, int leagueIndex);  // None above the last one.
std::pair<std::string, std::string> GetCardReward(std::string_view arenaId, int leagueIndex);  // The card and how many.

bool IsPvpQuestForArenaAndLeague(std::string_view questId, std::string_view arenaId, int leagueIndex);
int GetPVPQuestCategoryOrder(std::string_view category);  // The easiest first; -1 for unknown ones.
}  // namespace ArenaUtils

namespace NewArenaUtils {
std::string ResolveQuestState(std::string_view questId);  // "Claimed", "ForClaim" or "Running".
std::vector<const Db::QuestDefinition*> GetQuestForLeague(int leagueIndex);
}  // namespace NewArenaUtils

namespace QxArenaUtils {
using TimeUtils::MilisecToHours;
using TimeUtils::SecToHMFormat;
using TimeUtils::SecToMSFormat;
bool ExistsFreeSlot();
bool IsChestOpening();
int ArenaChestReadyCount();
}  // namespace QxArenaUtils

namespace ArenaOpenChecker {
void PerformOnOpenPrechecks();  // Who has reached a new league sees it when the arena opens.
}

}  // namespace App::Ui
