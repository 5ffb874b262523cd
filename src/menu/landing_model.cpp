#include "menu/landing_model.h"

#include "data/data.h"
#include "data/globals.h"
#include "data/user.h"
#include "progress/arena_utils.h"
#include "progress/world_map_utils.h"
#include "ui/game.h"

namespace App::Ui {

namespace Map = App::Map::WorldMapUtils;

static LandingModel::ArenaModel CreateArenaModel(const Usr::User& player) {
  const Db::Data& data = player.Data;
  // The arena stays open for players who have already won trophies in it, even if they don't meet its requirement.
  bool isOpen = data.Utils.FulFillRequirements(data.Globals.ArenaLockedLevelOrMission, player) ||
                ArenaUtils::GetTrophies(Db::Globals::FIRST_ARENA) > 0;
  return {isOpen, "STR_ARENA_UNIVERSAL_NAME"};
}

static std::vector<LandingModel::LeagueModel> CreateLeagueModels(const Usr::User& player) {
  int missionCount = 0;  // In the current league.
  int wonCount = 0;
  for (const auto& [id, mission] : player.Data.Missions) {
    if (!Map::IsCurrentLeague(mission.League) || mission.MissionType == Db::MissionTypes::MapCamp) continue;
    missionCount++;
    if (player.IsMissionFinished(id)) wonCount++;
  }
  std::vector<LandingModel::LeagueModel> leagues;
  for (int league = 1; league <= int(player.Data.MapProgress.size()); league++) {
    const std::string& imageName = player.Data.MapLeagueRewards.at(size_t(league) - 1).Icon;
    // All leagues get the current league's counts, because they are only shown on its tile.
    leagues.push_back({std::to_string(league), Map::GetLeagueName(league), imageName, wonCount, missionCount, league,
                       Map::IsLeagueUnlocked(league), Map::IsLeagueFinished(league)});
  }
  return leagues;
}

LandingModel LandingModel::Load() {
  const Usr::User& player = Player();
  using enum EventModel::Status;
  return {CreateArenaModel(player), CreateLeagueModels(player),
          EventModelFactory::CreateEventModels({WAITING, CLOSING, ONGOING, READY})};
}

}  // namespace App::Ui
