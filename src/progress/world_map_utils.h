#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "data/mission_records.h"

namespace App::Map {

// Where a region lies: both count from 1. A league is a chapter of the campaign, a tier one screen of it.
struct LeagueTierPair {
  int LeagueIndex = -1;
  int TierIndex = -1;
  bool IsValid() const { return LeagueIndex != -1 && TierIndex != -1; }
  bool operator==(const LeagueTierPair&) const = default;
};

// How far the player has come in the campaign, for all screens that show it. Until the last mission of the first region
// is won, the map has no other region.
namespace WorldMapUtils {

// What this device remembers of the map. An id that there isn't is empty.
void SaveLastSelectedMission(std::string_view missionId);
std::string GetLastSelectedMissionId();  // Where the flag stands: there is always one.
std::string GetLastFinishedMissionId();  // Of the battle that was just won, until the map has celebrated it.
void ClearLastFinishedMissionId();
void SaveLastPlayedMissionSelection(std::string_view missionId);
std::string GetLastPlayedMissionSelection();  // The last one that was unlocked with a show.
void SavePlayedUnlockFinishButtonAnimation();
bool WasUnlockFinishButtonAnimationPlayed();
void ClearPlayedUnlockFinishButtonAnimation();

// Leagues and regions.
LeagueTierPair ResolveCurrentRegion();  // On which the map opens.
int GetCurrentLeague();
bool IsCurrentLeague(int league);
bool IsLeagueUnlocked(int league);
bool IsLeagueFinished(int league);
int GetLeaguesCount();
std::string GetLeagueName(int league);  // As players read it.
int GetTierInLeagueCount(int league);
bool IsLastTier(int league, int tier);
LeagueTierPair GetNeigbourRegion(int league, int tier, bool next);  // The same one where the map ends.
int TierForLastFinishedOrUnlockedMission(int league);               // -1 while all of it is locked.
LeagueTierPair GetLeagueTierPairForMissionId(std::string_view missionId);

// Finishing a league.
bool CanFinishLeague(int league);
bool LeagueQuestsFinished(int league);
bool IsLastMissionInLeagueFinished(int leagueIndex);  // From 0, unlike all others.

// Missions. Main ones lie on a region's path, camps beside it. Orders count from 0; -1 is for what isn't on a path.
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
std::string GetLastUnlockedMainPathMissionId();    // In the region that the player has reached; empty for none.
bool IsMissionActive(std::string_view missionId);  // It can be played, and is one of the last two on its path.

}  // namespace WorldMapUtils
}  // namespace App::Map
