#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "data/chest_records.h"
#include "data/event_records.h"
#include "ui_common/time_utils.h"

// The player's progress in the arena. Its leagues are numbered from 0, unlike those on the map.
namespace App::Ui {

namespace ArenaUtils {
int GetCurrentLeagueIndex(std::string_view arenaId);
int GetHighestLeagueIndex(std::string_view arenaId);
int GetTrophies(std::string_view arenaId);
// Throws an Error if there is no such arena.
const std::vector<Db::LeagueDefinition>& GetLeaguesDefinition(std::string_view arenaId);
// Returns null if the arena has no such league.
const Db::LeagueDefinition* GetLeagueDefinition(std::string_view arenaId, int leagueIndex);
// Returns the ID of the card that players win in this league, and the number of copies as a string.
std::pair<std::string, std::string> GetCardReward(std::string_view arenaId, int leagueIndex);

bool IsPvpQuestForArenaAndLeague(std::string_view questId, std::string_view arenaId, int leagueIndex);
// Returns 0 for the easiest category, and -1 for an unknown one.
int GetPVPQuestCategoryOrder(std::string_view category);
}  // namespace ArenaUtils

namespace NewArenaUtils {
std::string ResolveQuestState(std::string_view questId);  // Returns "Claimed", "ForClaim" or "Running".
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
// Call this when the arena opens. If the player has been promoted to a higher league, opens a window that shows the
// new league.
void PerformOnOpenPrechecks();
}  // namespace ArenaOpenChecker

}  // namespace App::Ui
