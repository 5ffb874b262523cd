#pragma once

#include <functional>
#include <random>
#include <string>
#include <string_view>
#include <vector>

#include "data/data.h"
#include "data/profile.h"
#include "data/user_events.h"

namespace App::Net {
class NetActions;
}

namespace App::Map {

enum class MissionState { Locked, Unlocked, Finished };
enum class MissionPath { Main, Special };

// The state of a mission on the player's map.
struct MissionParam {
  std::string Id;
  MissionState State = MissionState::Locked;
  Db::MissionTypes Type = {};
  MissionPath Path = MissionPath::Main;
};

}  // namespace App::Map

namespace App::Usr {

// The player's progress in one region of the map.
struct MapProgress {
  int League = 0;
  int Tier = 0;
  Lib::DbDictionary<std::string, Map::MissionParam> Missions;
};

// The player: the profile, and everything that can be computed from it and the game database. Used by screens, battles
// and the server.
class User : public Tracked {
public:
  User(Data::UserProfile& profile, const Db::Data& data);

  Data::UserProfile& Profile;  // Level, coins, cards, progress and everything else that the server sends.
  const Db::Data& Data;
  UserEvents Events;
  Net::NetActions* Actions = nullptr;  // Sends the player's actions to the server.
  // Returns whether a feature flag (common/experimentation.h) is enabled for this player. By default, all flags are
  // disabled. The session replaces this function with one that reads the server's flags. Programs that run without a
  // server can also replace it.
  std::function<bool(std::string_view flag)> HasFeature = [](std::string_view) { return false; };

  // True while CardsContentController::CheckForSave is waiting for the server.
  bool IsWaitingForTeamUpdate = false;
  void OnTeamUpdate();  // Call this when the server has confirmed a change to the teams.

  int XpToNextLevel() const;
  bool CanPay(const Db::Cost& cost) const;

  const Data::CardInfo* FindCard(std::string_view id) const;  // Null if the player doesn't own the card.
  std::vector<const Data::CardInfo*> GetTeam(int index) const { return Profile.Cards.GetAsTeam(index); }
  std::vector<const Data::CardInfo*> CurrentTeam() const { return GetTeam(Profile.Cards.CurrentTeam); }
  int TeamPower() const;
  bool HasHeroReadyToLevelUp(bool inTeam) const;  // Doesn't check whether the player has enough coins.

  int GetFinishedMissionCount() const { return int(Profile.Progress.CompletedMissions.size()); }
  bool IsMissionFinished(std::string_view missionId) const;
  std::string GetHighestMissionReached() const;  // Empty if no mission has been won.
  MapProgress GetMapProgress() const;            // The progress in the current region.
  MapProgress GetMapProgress(int league, int region) const;
  // Returns the player's main arena. The highest league that the player has reached there also determines what chests
  // contain.
  std::string_view MainArena() const;

  const Data::QuestProgress::ProgressData* GetQuestProgress(std::string_view questId) const;
  const Data::LiveOpsBooster* GetLiveOpsBooster(Data::LiveOpsBooster::BoosterTypes type) const;
  // Returns the factor of the active booster of this type, or 1 if there is none.
  float Boost(Data::LiveOpsBooster::BoosterTypes type, int64_t now) const;

  // These functions modify the profile directly, without a request to the server.
  void Pay(const Db::Cost& cost);  // Stops at a balance of 0, so check CanPay first.
  void AddXp(int amount);
  void AddCountToUnit(Data::CardInfo& unit, int count);

  int RandomInt(int range);  // From 0 to range - 1.
  float RandomFloat();       // From 0 up to, but not including, 1.

private:
  std::mt19937 random{std::random_device()()};
};

}  // namespace App::Usr
