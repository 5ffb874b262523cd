/*
 * Answers questions about arenas, leagues, league quests and chest slots by combining the player's
 * profile with the game database. It keeps no state of its own: the helpers read the current
 * player on each call. Missing progress in the profile counts as zero, whereas an arena or quest
 * missing from the database mostly raises an error. League indexes start at 0, while the numbers
 * in quest IDs and error messages start at 1. The last function differs from the rest, as it
 * changes the saved settings and opens a window.
 */
#include "progress/arena_utils.h"

#include <fmt/format.h>

#include <algorithm>

#include "data/user.h"
#include "engine/system/settings.h"
#include "progress/arena_defs.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Lib::Ui::UiManager;

static int FindOrZero(const Lib::DbDictionary<std::string, int>& valuesByArena, std::string_view arenaId) {
  const int* value = valuesByArena.Find(arenaId);
  return value ? *value : 0;
}

// Limits the index to the leagues in the game database, because the server may have more.
int ArenaUtils::GetCurrentLeagueIndex(std::string_view arenaId) {
  const auto* leagues = Player().Data.Leagues.Find(arenaId);
  // An unknown arena or an empty list gives 0, which keeps the clamp's range valid. With 5
  // leagues, a saved index of 7 becomes 4.
  int lastIndex = leagues && !leagues->empty() ? int(leagues->size()) - 1 : 0;
  return std::clamp(FindOrZero(Player().Profile.LeagueIndexes, arenaId), 0, lastIndex);
}
int ArenaUtils::GetHighestLeagueIndex(std::string_view arenaId) {
  // Unlike the current index, this one isn't limited to the leagues in the database, so check it
  // before using it to index the list.
  return FindOrZero(Player().Profile.HighestLeagueIndexes, arenaId);
}
int ArenaUtils::GetTrophies(std::string_view arenaId) { return FindOrZero(Player().Profile.Trophies, arenaId); }

// Returns a reference into the player's game data rather than a copy. Throws if the arena is
// unknown, so callers don't get an empty list in that case.
const std::vector<Db::LeagueDefinition>& ArenaUtils::GetLeaguesDefinition(std::string_view arenaId) {
  if (const auto* leagues = Player().Data.Leagues.Find(arenaId)) return *leagues;
  throw Error("the game database has no arena \"" + std::string(arenaId) + "\"");
}

const Db::LeagueDefinition* ArenaUtils::GetLeagueDefinition(std::string_view arenaId, int leagueIndex) {
  const auto& leagues = GetLeaguesDefinition(arenaId);
  // A negative index turns into a huge unsigned number and fails the same test as one past the
  // end, so both give null.
  return size_t(leagueIndex) < leagues.size() ? &leagues[size_t(leagueIndex)] : nullptr;
}

std::pair<std::string, std::string> ArenaUtils::GetCardReward(std::string_view arenaId, int leagueIndex) {
  const Db::LeagueDefinition* league = GetLeagueDefinition(arenaId, leagueIndex);
  if (!league)
    throw Error("the arena \"" + std::string(arenaId) + "\" has no league " + std::to_string(leagueIndex + 1));
  return {league->LeagueVictoryCard, league->LeagueVictoryCardAmount};
}

static const Db::QuestDefinition& FindQuest(std::string_view questId) {
  if (const Db::QuestDefinition* quest = Player().Data.Quests.Find(questId)) return *quest;
  throw Error("the game database has no quest \"" + std::string(questId) + "\"");
}

// An unknown quest ID throws instead of returning false, because the quest is looked up before
// anything is compared.
bool ArenaUtils::IsPvpQuestForArenaAndLeague(std::string_view questId, std::string_view arenaId, int leagueIndex) {
  if (FindQuest(questId).QuestType != "Pvp_" + std::string(arenaId)) return false;
  // The quest's ID contains the league's number, with or without a leading zero.
  std::string number = std::to_string(leagueIndex + 1);
  return questId.find("League" + number) != questId.npos || questId.find("League0" + number) != questId.npos;
}

int ArenaUtils::GetPVPQuestCategoryOrder(std::string_view category) {
  constexpr std::string_view categories[] = {"Easy", "Normal", "Hard"};
  auto match = std::ranges::find(categories, category);
  // Gives 0 for Easy, 1 for Normal and 2 for Hard. Unknown categories get -1, which puts them
  // before Easy in ascending order.
  return match == std::end(categories) ? -1 : int(match - std::begin(categories));
}

std::string NewArenaUtils::ResolveQuestState(std::string_view questId) {
  const std::vector<std::string>& claimedQuests = Player().Profile.QuestProgress.Claimed;
  // Claimed quests are checked first, so they stay "Claimed" whatever their progress says.
  if (std::ranges::find(claimedQuests, questId) != claimedQuests.end()) return "Claimed";
  const auto* progress = Player().GetQuestProgress(questId);
  // Only the first task decides. A quest without progress, or with an empty task list, is still
  // "Running".
  bool isDone = progress && !progress->TaskProgress.empty() && progress->TaskProgress[0] > 0;
  return isDone ? "ForClaim" : "Running";
}

std::vector<const Db::QuestDefinition*> NewArenaUtils::GetQuestForLeague(int leagueIndex) {
  // The number is padded to two digits: index 0 leads to "PvpQuestArenaLeague01Normal" and index 9
  // to "PvpQuestArenaLeague10Normal". FindQuest throws if either difficulty is missing, so the
  // pointers in the result are never null.
  std::string id = fmt::format("PvpQuestArenaLeague{:02}", leagueIndex + 1);
  return {&FindQuest(id + "Normal"), &FindQuest(id + "Easy")};
}

// Counts the entries in the profile, whatever their status: three leave a slot free, four don't.
bool QxArenaUtils::ExistsFreeSlot() { return Player().Profile.ChestSlots.size() < QxArenaDefs::SlotsCount; }

bool QxArenaUtils::IsChestOpening() {
  int64_t now = TimeUtils::UnixTimeNowMilliseconds();
  return std::ranges::any_of(Player().Profile.ChestSlots, [now](const Usr::Data::ChestSlot& slot) {
    // A chest still counts as opening in the exact millisecond of AvailableFrom.
    // ArenaChestReadyCount uses the opposite comparison, so for the same time a chest can't be
    // both opening and ready. Change the two together.
    return slot.ChestStatus == Usr::Data::ChestSlot::Status::Unlocking && now <= slot.AvailableFrom;
  });
}

int QxArenaUtils::ArenaChestReadyCount() {
  using Usr::Data::ChestSlot;
  int64_t now = TimeUtils::UnixTimeNowMilliseconds();
  return int(std::ranges::count_if(Player().Profile.ChestSlots, [now](const ChestSlot& slot) {
    // A chest whose time has run out counts as ready even while its stored status is still
    // Unlocking.
    return slot.ChestStatus == ChestSlot::Status::Ready ||
           (slot.ChestStatus == ChestSlot::Status::Unlocking && now > slot.AvailableFrom);
  }));
}

// Only shows the new league. The league's reward arrives separately, in the inbox.
void ArenaOpenChecker::PerformOnOpenPrechecks() {
  Engine::Settings& settings = *Game().DataSaver;
  if (!settings.HasKey(KvUiConfig::DataKey::LeagueReward)) return;  // Saved when the player reaches a higher league.
  // The key is removed before the window opens, so the next call returns early and the same league
  // change isn't shown twice.
  settings.DeleteKey(KvUiConfig::DataKey::LeagueReward);
  settings.Flush();
  UiManager::Current()->WindowManager.OpenWindow(KvUiConfig::Window::LeagueTransitionWindow);
}

}  // namespace App::Ui
