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

// One mission on the player's map.
struct MissionParam {
  std::string Id;
  MissionState State = MissionState::Locked;
  Db::MissionTypes Type = {};
  MissionPath Path = MissionPath::Main;
};

}  // namespace App::Map

namespace App::Usr {

// One region of the map as the player stands in it.
struct MapProgress {
  int League = 0;
  int Tier = 0;
  Lib::DbDictionary<std::string, Map::MissionParam> Missions;
};

// The player, as screens and battles see them: the profile together with what the game database makes of it.
class User : public Tracked {
public:
  User(Data::UserProfile& profile, const Db::Data& data);

  Data::UserProfile& Profile;  // Level, coins, cards, progress: all that the server tells.
  const Db::Data& Data;
  UserEvents Events;
  Net::NetActions* Actions = nullptr;  // What the player can ask of the server.
  // Whether the server switched it on for them (common/experimentation.h). Without a server nothing is.
  std::function<bool(std::string_view flag)> HasFeature = [](std::string_view) { return false; };

  bool IsWaitingForTeamUpdate = false;  // The player changed a team, and the server doesn't know it yet.
  void OnTeamUpdate();                  // Now it does.

  int XpToNextLevel() const;
  bool CanPay(const Db::Cost& cost) const;

  const Data::CardInfo* FindCard(std::string_view id) const;  // None when the player hasn't got it.
  std::vector<const Data::CardInfo*> GetTeam(int index) const { return Profile.Cards.GetAsTeam(index); }
  std::vector<const Data::CardInfo*> CurrentTeam() const { return GetTeam(Profile.Cards.CurrentTeam); }
  int TeamPower() const;
  bool HasHeroReadyToLevelUp(bool inTeam) const;  // Coins don't matter.

  int GetFinishedMissionCount() const { return int(Profile.Progress.CompletedMissions.size()); }
  bool IsMissionFinished(std::string_view missionId) const;
  std::string GetHighestMissionReached() const;  // Empty before the first.
  MapProgress GetMapProgress() const;            // Of the region that the player has reached.
  MapProgress GetMapProgress(int league, int region) const;
  std::string_view MainArena() const;  // Also the one that decides what chests hold.

  const Data::QuestProgress::ProgressData* GetQuestProgress(std::string_view questId) const;
  const Data::LiveOpsBooster* GetLiveOpsBooster(Data::LiveOpsBooster::BoosterTypes type) const;
  float Boost(Data::LiveOpsBooster::BoosterTypes type, int64_t now) const;  // How many times as good: usually 1.

  // Changes that are made here and not by the server's word.
  void Pay(const Db::Cost& cost);  // Nobody gets into debt: ask CanPay first.
  void AddXp(int amount);
  void AddCountToUnit(Data::CardInfo& unit, int count);
  int RandomInt(int range);  // Below it.
  float RandomFloat();       // From 0 to below 1.

private:
  std::mt19937 random{std::random_device()()};
};

}  // namespace App::Usr
