#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "data/mission_records.h"

namespace App::Map {

// Identifies a region of the map. Both numbers are 1-based. A league is a chapter of the campaign, and a tier is a
// region in it.
struct LeagueTierPair {
  int LeagueIndex = -1;
  int TierIndex = -1;
  bool IsValid() const { return LeagueIndex != -1 && TierIndex != -1; }
  bool operator==(const LeagueTierPair&) const = default;
};

// The player's progress in the campaign, for all screens that show it. Until the player has won the mission
// Globals::AssetBundlesCheck, the map has only its first region.
namespace WorldMapUtils {

// These functions store the state of the map on this device. IDs are empty if nothing is stored.
void SaveLastSelectedMission(std::string_view missionId);
std::string GetLastSelectedMissionId();  // Never empty: the default is an unlocked mission, or the first one.
// The last mission that was won on the map. Cleared once the map has shown the next mission being unlocked.
std::string GetLastFinishedMissionId();
void ClearLastFinishedMissionId();
void SaveLastPlayedMissionSelection(std::string_view missionId);
std::string GetLastPlayedMissionSelection();  // The last mission that was unlocked with an animation.
void SavePlayedUnlockFinishButtonAnimation();
bool WasUnlockFinishButtonAnimationPlayed();
void ClearPlayedUnlockFinishButtonAnimation();

// Leagues and regions.
LeagueTierPair ResolveCurrentRegion();  // The region shown when the map opens.
int GetCurrentLeague();
bool IsCurrentLeague(int league);
bool IsLeagueUnlocked(int league);
bool IsLeagueFinished(int league);
int GetLeaguesCount();
std::string GetLeagueName(int league);  // In the player's language.
int GetTierInLeagueCount(int league);
bool IsLastTier(int league, int tier);
// Returns the next or the previous region, or the given one if it has no neighbour on that side.
LeagueTierPair GetNeigbourRegion(int league, int tier, bool next);
int TierForLastFinishedOrUnlockedMission(int league);  // Returns -1 if the whole league is locked.
LeagueTierPair GetLeagueTierPairForMissionId(std::string_view missionId);

// Finishing a league.
bool CanFinishLeague(int league);
bool LeagueQuestsFinished(int league);
bool IsLastMissionInLeagueFinished(int leagueIndex);  // Expects a 0-based index, unlike the other functions here.

// Missions. Main missions are on a region's path, and camps are beside it. The order of a main mission is its 0-based
// position among the main missions of the whole map, its league or its region. It is -1 for all other missions.
inline bool IsMainMission(Db::MissionTypes type) {
  return type == Db::MissionTypes::MapMain || type == Db::MissionTypes::MapPvp;
}
bool ExistsMissionDefinition(std::string_view missionId);
bool IsMissionSubsequent(std::string_view missionId, std::string_view nextId);
std::vector<std::string> GetNextMissions(std::string_view missionId);
std::vector<const Db::Mission*> GetMissionDefinitionFor(int league, int tier,
                                                        std::initializer_list<Db::MissionTypes> types);
int GetMainMissionAbsoluteOrder(std::string_view missionId);
int GetMainMissionInLeagueOrder(std::string_view missionId);
int GetMainMissionInTierOrder(std::string_view missionId);
int GetMainMissionInTierCount(int league, int tier);
// Searches the region that the player has reached. Returns an empty ID if no main mission is unlocked there.
std::string GetLastUnlockedMainPathMissionId();
// True if the mission is unlocked and is one of the last two on its path.
bool IsMissionActive(std::string_view missionId);

}  // namespace WorldMapUtils
}  // namespace App::Map
