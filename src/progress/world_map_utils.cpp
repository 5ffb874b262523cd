/*
 * Answers questions about the campaign map from three sources: the game database, the progress in
 * the player's profile and a few settings on the device. The functions keep no state of their own
 * and read these sources on each call, so an answer can change between calls. Lookups near the top
 * throw an Error for a mission, league or reward that the database lacks. Leagues and tiers count
 * from 1 but the reward list from 0, so mind the conversion. GetMissionIndex does the numbering
 * for the three kinds of mission order, and IsMissionActive relies on it.
 */
#include "progress/world_map_utils.h"

#include <algorithm>
#include <ranges>

#include "common/experimentation.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/system/settings.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"

namespace App::Map {

using Db::Mission;
using Lib::Ui::UiManager;

static const Usr::Data::Progress& Progress() { return Player().Profile.Progress; }
static Engine::Settings& Settings() { return *Game().DataSaver; }

// Keys of settings stored on this device.
static constexpr auto SelectedKey = "SelectedMission", LastFinishedKey = "LastFinishedMission",
                      LastPlayedKey = "LastPlayedAnimMission",
                      FinishButtonPlayedKey = "UnlockFinishButtonAnimationPlayed";

static const Mission& FindMission(std::string_view missionId) {
  if (const Mission* mission = Player().Data.Missions.Find(missionId)) return *mission;
  throw Error("the game database has no mission \"" + std::string(missionId) + "\"");
}
// Takes a 1-based league: league 1 is element 0. The lower bound is checked first, so the cast
// never sees a negative number.
static const std::vector<Db::ProgressTile>& GetTiles(int league) {
  const auto& leagues = Player().Data.MapProgress;
  if (league >= 1 && size_t(league) <= leagues.size()) return leagues[size_t(league) - 1];
  throw Error("the map has no league " + std::to_string(league));
}
// Takes a 0-based index, unlike GetTiles. The error message adds one to show the league's usual
// number.
static const Db::MapLeagueRewards& GetReward(int leagueIndex) {
  const auto& rewards = Player().Data.MapLeagueRewards;
  if (leagueIndex >= 0 && size_t(leagueIndex) < rewards.size()) return rewards[size_t(leagueIndex)];
  throw Error("the game database has no reward for league " + std::to_string(leagueIndex + 1) + " of the map");
}

// The other regions are locked until a certain mission in the first one has been won. If they need asset bundles, this
// leaves time to download them.
static bool IsWholeMapOpen() { return Player().IsMissionFinished(Player().Data.Globals.AssetBundlesCheck); }

// Returns the index of a mission among the main missions for which `isCounted` returns true, or -1.
template <class Predicate>
static int GetMissionIndex(std::string_view missionId, const Predicate& isCounted) {
  // Counts only the missions that pass the filter, so skipped ones leave no gaps. If the second of
  // three missions is a camp, the third has index 1. The camp itself gives -1, because the filter
  // comes before the comparison of IDs.
  int index = 0;
  for (const Mission* mission : Player().Data.Utils.GetSortedMissions()) {
    // Tier 0 marks a mission that has no place in a region.
    bool isOnMap = mission->Tier != 0;
    if (!WorldMapUtils::IsMainMission(mission->MissionType) || !isOnMap || !isCounted(*mission)) continue;
    if (mission->Id == missionId) return index;
    index++;
  }
  return -1;
}

namespace WorldMapUtils {

void SaveLastSelectedMission(std::string_view missionId) { Settings().Save(SelectedKey, missionId); }

std::string GetLastSelectedMissionId() {
  std::string savedId = Settings().GetString(SelectedKey);
  // A saved ID counts only if the database has the mission, because ResolveCurrentRegion passes
  // the result to a lookup that throws for unknown IDs.
  if (ExistsMissionDefinition(savedId)) return savedId;
  for (const auto& [id, mission] : Player().GetMapProgress().Missions) {
    if (mission.State == MissionState::Unlocked) return id;
  }
  return std::string(Db::Globals::FirstMissionId);
}

std::string GetLastFinishedMissionId() { return Settings().GetString(LastFinishedKey); }

static void DeleteSetting(std::string_view key) {
  Settings().DeleteKey(key);
  Settings().Flush();
}
void ClearLastFinishedMissionId() { DeleteSetting(LastFinishedKey); }
void SaveLastPlayedMissionSelection(std::string_view missionId) { Settings().Save(LastPlayedKey, missionId); }
std::string GetLastPlayedMissionSelection() { return Settings().GetString(LastPlayedKey); }
void SavePlayedUnlockFinishButtonAnimation() { Settings().Save(FinishButtonPlayedKey, true); }
// The key's existence is the flag, and its value is never read. To reset it, the key must be
// deleted: saving false would still count as played.
bool WasUnlockFinishButtonAnimationPlayed() { return Settings().HasKey(FinishButtonPlayedKey); }
void ClearPlayedUnlockFinishButtonAnimation() { DeleteSetting(FinishButtonPlayedKey); }

// Returns the nearest region that exists, because the server may send one that this version of the map doesn't have.
static LeagueTierPair ClampRegion(LeagueTierPair region) {
  // The inner max keeps the upper limit from falling below 1, since std::clamp is undefined if its
  // limits are reversed. Example: with five leagues, league 7 becomes 5, and the tier is then
  // limited to the regions of league 5. If the map has no leagues at all, GetTiles throws.
  int league = std::clamp(region.LeagueIndex, 1, std::max(int(Player().Data.MapProgress.size()), 1));
  return {league, std::clamp(region.TierIndex, 1, std::max(int(GetTiles(league).size()), 1))};
}

LeagueTierPair ResolveCurrentRegion() {
  const Usr::User& player = Player();
  // Without this feature, the region stored in the profile decides, and the missions selected on
  // this device play no part.
  if (!player.HasFeature(Experimentation::RepeatableMissions))
    return ClampRegion({Progress().MapLeague, Progress().MapRegion});
  // Players can repeat missions in earlier regions, so return to the last mission they selected, unless they have just
  // unlocked a new one.
  std::string nextMission = GetLastUnlockedMainPathMissionId();
  // True only until the last finished mission is cleared, after which the player's own selection
  // decides again. It also guarantees that `nextMission` exists, so the lookup below can't throw
  // for an empty ID.
  bool isJustUnlocked = IsMissionSubsequent(GetLastFinishedMissionId(), nextMission);
  LeagueTierPair region = GetLeagueTierPairForMissionId(isJustUnlocked ? nextMission : GetLastSelectedMissionId());
  // A saved selection may lie in a league that isn't unlocked. In that case, show the first region
  // of the current league.
  return IsLeagueUnlocked(region.LeagueIndex) ? region : ClampRegion({Progress().MapLeague, 1});
}

int GetCurrentLeague() { return Progress().MapLeague; }
bool IsCurrentLeague(int league) { return league == GetCurrentLeague(); }
// The league after the last finished one is open too: with two leagues finished, league 3 is
// unlocked but league 4 isn't.
bool IsLeagueUnlocked(int league) { return Progress().LeaguesFinished + 1 >= league; }
bool IsLeagueFinished(int league) { return Progress().LeaguesFinished >= league; }
int GetLeaguesCount() { return IsWholeMapOpen() ? int(Player().Data.MapProgress.size()) : 1; }
// Only league 1 is cut to one region while the map is closed. Other leagues report their full size
// even then.
int GetTierInLeagueCount(int league) { return league == 1 && !IsWholeMapOpen() ? 1 : int(GetTiles(league).size()); }
bool IsLastTier(int league, int tier) { return tier >= GetTierInLeagueCount(league); }

std::string GetLeagueName(int league) {
  // GetReward expects a 0-based index. A league without a name gets the translated word for a
  // chapter and its number.
  const std::string& name = GetReward(league - 1).Name;
  return name.empty() ? Lib::Ui::Translate("STR_MAP_CHAPTER") + " " + std::to_string(league) : Lib::Ui::Translate(name);
}

// Example: if league 1 has three regions and the whole map is open, the next region after (1, 3)
// is (2, 1), and the previous one before (2, 1) is (1, 3). While the map is closed, (1, 1) is its
// own neighbour on both sides.
LeagueTierPair GetNeigbourRegion(int league, int tier, bool next) {
  if (next) {
    if (!IsLastTier(league, tier)) return {league, tier + 1};
    if (league < GetLeaguesCount()) return {league + 1, 1};
    // For a tier past the end, this returns the last region rather than the given one.
    return {league, GetTierInLeagueCount(league)};
  }
  if (tier > 1) return {league, tier - 1};
  if (league > 1) return {league - 1, GetTierInLeagueCount(league - 1)};
  return {league, 1};
}

int TierForLastFinishedOrUnlockedMission(int league) {
  // Searches backwards, so the furthest region with a mission that isn't locked wins. Uses the
  // full number of regions, even while the map is closed.
  for (int tier = int(GetTiles(league).size()); tier >= 1; tier--) {
    Usr::MapProgress progress = Player().GetMapProgress(league, tier);
    for (const auto& [id, mission] : progress.Missions) {
      if (mission.State != MissionState::Locked) return tier;
    }
  }
  return -1;
}

LeagueTierPair GetLeagueTierPairForMissionId(std::string_view missionId) {
  const Mission& mission = FindMission(missionId);
  return {mission.League, mission.Tier};
}

// True between winning the league's last mission and finishing the league. For league 3, this
// checks reward 2 and requires fewer than three finished leagues.
bool CanFinishLeague(int league) { return IsLastMissionInLeagueFinished(league - 1) && !IsLeagueFinished(league); }

// A quest counts only once its reward has been claimed. Each region of the league has to pass.
bool LeagueQuestsFinished(int league) {
  const std::vector<std::string>& claimedQuests = Player().Profile.QuestProgress.Claimed;
  return std::ranges::all_of(GetTiles(league), [&](const Db::ProgressTile& tile) {
    return std::ranges::find(claimedQuests, tile.TileQuestId) != claimedQuests.end();
  });
}

bool IsLastMissionInLeagueFinished(int leagueIndex) {
  return Player().IsMissionFinished(GetReward(leagueIndex).LastMission);
}

bool ExistsMissionDefinition(std::string_view missionId) { return Player().Data.Missions.Find(missionId) != nullptr; }

bool IsMissionSubsequent(std::string_view missionId, std::string_view nextId) {
  const Mission* nextMission = Player().Data.Missions.Find(nextId);
  // Checks that `missionId` exists, because otherwise an empty ID, which stands for "nothing
  // stored", could match a mission whose PreviousMissionId is empty.
  return nextMission && ExistsMissionDefinition(missionId) && nextMission->PreviousMissionId == missionId;
}

// Scans all missions, because they store only their predecessor. Several missions can share one,
// so the result may have more than one entry.
std::vector<std::string> GetNextMissions(std::string_view missionId) {
  std::vector<std::string> nextMissions;
  for (const auto& [id, mission] : Player().Data.Missions) {
    if (IsMissionSubsequent(missionId, id)) nextMissions.push_back(id);
  }
  return nextMissions;
}

std::vector<const Mission*> GetMissionDefinitionFor(int league, int tier,
                                                    std::initializer_list<Db::MissionTypes> types) {
  std::vector<const Mission*> missions = Player().Data.Utils.GetSortedMissions(league);
  // Removing entries keeps the others in their sorted order.
  std::erase_if(missions, [&](const Mission* mission) {
    return mission->Tier != tier || std::ranges::find(types, mission->MissionType) == types.end();
  });
  return missions;
}

int GetMainMissionAbsoluteOrder(std::string_view missionId) {
  return GetMissionIndex(missionId, [](const Mission&) { return true; });
}
// FindMission throws for an unknown ID here and in GetMainMissionInTierOrder, whereas
// GetMainMissionAbsoluteOrder returns -1.
int GetMainMissionInLeagueOrder(std::string_view missionId) {
  return GetMissionIndex(
      missionId, [league = FindMission(missionId).League](const Mission& mission) { return mission.League == league; });
}
int GetMainMissionInTierOrder(std::string_view missionId) {
  return GetMissionIndex(missionId, [&wanted = FindMission(missionId)](const Mission& mission) {
    return mission.League == wanted.League && mission.Tier == wanted.Tier;
  });
}
int GetMainMissionInTierCount(int league, int tier) {
  // These types must match those in IsMainMission, because IsMissionActive subtracts an order
  // based on that function from this count.
  return int(GetMissionDefinitionFor(league, tier, {Db::MissionTypes::MapMain, Db::MissionTypes::MapPvp}).size());
}

std::string GetLastUnlockedMainPathMissionId() {
  for (const auto& [id, mission] : Player().GetMapProgress().Missions) {
    // Takes the first match. Unlocked camps are passed over, since they aren't on the path.
    if (mission.State == MissionState::Unlocked && IsMainMission(mission.Type)) return id;
  }
  return {};
}

bool IsMissionActive(std::string_view missionId) {
  const Mission& mission = FindMission(missionId);
  if (!IsMainMission(mission.MissionType)) return false;
  // Keep this in a variable: `missionState` points into it.
  Usr::MapProgress progress = Player().GetMapProgress();
  const MissionParam* missionState = progress.Missions.Find(missionId);
  if (!missionState || missionState->State != MissionState::Unlocked) return false;
  // Includes this mission, because the order is 0-based.
  int missionsLeft = GetMainMissionInTierCount(mission.League, mission.Tier) - GetMainMissionInTierOrder(missionId);
  // Example: in a region with five main missions, orders 3 and 4 leave 2 and 1 and are active.
  // Order 2 leaves 3 and isn't.
  return missionsLeft == 1 || missionsLeft == 2;  // Only the last two missions of a region count as active.
}

}  // namespace WorldMapUtils
}  // namespace App::Map
