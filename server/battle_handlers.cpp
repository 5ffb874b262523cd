#include "data/chest_records.h"
#include "data/custom_settings.h"
#include "data/globals.h"
#include "net/battle_actions.h"
#include "net/leaderboard_actions.h"
#include "server/battlefields.h"
#include "server/leaderboard.h"
#include "server/opponents.h"
#include "server/players.h"
#include "server/request_context.h"
#include "server/trophies.h"

// The missions of the map, the battles in the arena, and their rewards.
namespace Server {

using namespace Net::Api;

namespace {

bool IsOpen(const RequestContext& context, const Db::Mission& mission) {
  bool isNext = mission.PreviousMissionId.empty() || context.User.IsMissionFinished(mission.PreviousMissionId);
  return isNext && mission.League <= context.Profile.Progress.MapLeague;
}

// Returns whether the player has won this mission of the map before. Only the first victory unlocks the next mission
// and brings special rewards.
bool IsWonBefore(const RequestContext& context, const std::string& mission) {
  return context.User.IsMissionFinished(mission) || std::ranges::count(context.Account.CampsWon, mission) > 0;
}

void CompleteMission(RequestContext& context, const std::string& id, Db::Reward& reward, std::string& chestType) {
  const Db::Mission& mission = context.Data.Missions[id];
  bool isFirst = !IsWonBefore(context, id);
  if (mission.MissionType != Db::MissionTypes::MapCamp) context.Profile.Progress.CompletedMissions.insert(id);
  else if (isFirst) context.Account.CampsWon.push_back(id);
  int league = std::max(mission.League, 1);
  reward.Soft = (isFirst ? 40 : 10) + 10 * league;
  if (isFirst) {
    if (const Db::MissionRewards* present = context.Data.SpecialMissionRewards.Find(id)) {
      reward.Soft += present->OneTimeSC;
      reward.Hard += present->OneTimeHC;
      if (!present->SpecialCardReward.empty()) reward.Units.Set(present->SpecialCardReward, 1);
      if (!present->OneTimeCardReward.empty())
        reward.Units.Set(present->OneTimeCardReward, std::max(present->OneTimeCardAmount, 1));
    }
    std::string chest;
    if (const Db::MissionRewardOverride* other = context.Data.OverrideChests.Find(id)) {
      chest = other->Overriden;
    } else if (mission.MapIcon.ends_with("chest") && mission.League >= 1 &&
               size_t(mission.League) <= context.Data.MapProgress.size()) {
      const auto& tiles = context.Data.MapProgress[size_t(mission.League) - 1];
      if (mission.Tier >= 1 && size_t(mission.Tier) <= tiles.size()) {
        const Db::ProgressTile& tile = tiles[size_t(mission.Tier) - 1];
        chest = mission.MapIcon == "Silverchest" ? tile.SilverChest : tile.GoldenChest;
      }
    }
    if (const Db::SlotChestDefinition* definition = context.Data.SlotChests.Find(chest)) {
      chestType = definition->ChestType;
      reward += context.Unpack(chest);
      context.Count(Tasks::openChestOnSnake, 1, {chestType});
    }
  }
  if (chestType.empty()) chestType = "wooden";
  reward.Experience = 5 * league;
  context.GiveDoublable(reward, "pve_chest");
  CountVictory(context, Venue::Map, id);
}

// Puts the chest for an arena victory into a free slot and returns the slot. If there is none, the chest is lost.
int AddArenaChest(RequestContext& context, std::string& chestType) {
  auto& slots = context.Profile.ChestSlots;
  const auto* chain = context.Data.ChestChain.Find("Default");
  if (slots.size() >= RequestContext::ChestSlots || !chain || chain->empty()) return -1;
  const Db::SlotChestDefinition* chest = nullptr;
  // With the booster, the player gets the best of the next few chests.
  auto choice = int(context.Boost(Boosters::PREMIUM_ARENA_DROPS));
  for (int i = 0; i < choice; i++) {
    const std::string& kind = (*chain)[size_t(context.Account.ChestsWon + i) % chain->size()];
    const auto* next = context.Data.SlotChests.Find(context.Data.Utils.GetScaledChestId(kind, context.User));
    if (next && (!chest || next->Hours > chest->Hours)) chest = next;
  }
  if (!chest) return -1;
  context.Account.ChestsWon++;
  chestType = chest->ChestType;
  int free = context.FreeSlot();
  const int* league = context.Profile.LeagueIndexes.Find(context.User.MainArena());
  slots.push_back({.SlotId = free,
                   .ChestId = chest->ChestId,
                   .ReceivedAt = context.Now,
                   .FromLeague = league ? *league : 0,
                   .AdWatchesAvailable = chest->AdWatchesAvailable});
  return free;
}

void StartMission(RequestContext& context, const StartMissionRequest& ask, StartMissionResponse& answer) {
  if (!context.Data.Missions.Contains(ask.LevelId) && !context.Data.AiDb.Missions.Contains(ask.LevelId))
    throw InvalidRequest("Invalid/There is no mission \"" + ask.LevelId + "\"");
  const Db::Mission* mission = context.Data.Missions.Find(ask.LevelId);
  if (mission && !context.HasTools && !IsOpen(context, *mission))
    throw InvalidRequest("Invalid/No way leads to \"" + ask.LevelId + "\" yet");
  bool isDuel = mission && mission->MissionType == Db::MissionTypes::MapPvp;
  context.BeginBattle(ask.LevelId, isDuel ? context.Data.Globals.MapArena : "");
  answer.MissionTemplate = ask.LevelId;
  answer.EnvSetup = EnvironmentOf(context.Data, ask.LevelId);
}

void FinishMission(RequestContext& context, const FinishMissionRequest& ask, FinishMissionResponse& answer) {
  CheckSignature(context, ask.Record, ask.BattleKey);
  bool isReal = context.EndBattle(ask.LevelId);
  if (isReal) CountBattleEvents(context, ask.Record);
  bool isMatch =
      context.Data.Missions[ask.LevelId].MissionType == Db::MissionTypes::MapPvp;  // Against a player's team.
  (isMatch ? context.Profile.AnalyticsData.PvpMatchesPlayed : context.Profile.AnalyticsData.PveMatchesPlayed)++;
  Db::CustomSettings rules =
      context.Data.Utils.SelectBattleSettings("", isMatch ? context.Data.Globals.MapArena : "", "Pve", ask.LevelId);
  if (!isReal || !IsWon(ask.Record, rules)) return context.ResetTaskProgress(Tasks::winSnakeMathcesInRow);
  CompleteMission(context, ask.LevelId, answer.Reward, answer.ChestType);
  (isMatch ? context.Profile.Progress.PvpBattlesWon : context.Profile.Progress.PveBattlesWon)++;
  context.Refresh();
}

// Wins a mission again without a battle. That takes a ticket, but there are none at the moment.
void DoMission(RequestContext&, const DoMissionRequest&) {
  throw InvalidRequest("Invalid/This takes tickets, and nobody has any");
}

void FinishMapLeague(RequestContext& context, const FinishMapLeagueRequest&, FinishMapLeagueResponse& answer) {
  auto& progress = context.Profile.Progress;
  auto league = size_t(progress.LeaguesFinished);
  if (league >= context.Data.MapLeagueRewards.size() ||
      !context.User.IsMissionFinished(context.Data.MapLeagueRewards[league].LastMission)) {
    throw OutdatedRequest("STR_MISSED");
  }
  bool isLast = size_t(progress.MapLeague) >= context.Data.MapProgress.size();
  const int* arenaLeague = context.Profile.LeagueIndexes.Find(Db::Globals::FIRST_ARENA);
  const auto* next = isLast ? nullptr : &context.Data.MapProgress[size_t(progress.MapLeague)];
  if (next && !next->empty() && (arenaLeague ? *arenaLeague : 0) < next->front().UnlockedInLeague)
    throw OutdatedRequest("STR_MISSED_PORTAL");
  const std::string& chest = context.Data.MapLeagueRewards[league].Reward;
  answer.Reward = context.UnpackAndGive(chest);
  if (const Db::SlotChestDefinition* definition = context.Data.SlotChests.Find(chest))
    answer.ChestType = definition->ChestType;
  progress.LeaguesFinished++;
  if (!isLast) {
    progress.MapLeague = std::max(progress.MapLeague, progress.LeaguesFinished + 1);
    progress.MapRegion = 1;
  }
  context.Refresh();
}

// Chooses the next opponent, whose team is played by the AI on the player's device.
void GetPvpCandidate(RequestContext& context, const GetPvpCandidateRequest& ask, GetPvpCandidateResponse& answer) {
  bool isKnown = ask.Map ? ask.Arena == context.Data.Globals.MapArena && context.Data.Missions.Contains(ask.MissionId)
                         : context.Data.Leagues.Contains(ask.Arena);
  if (!isKnown) throw InvalidRequest("Invalid/There is no arena \"" + ask.Arena + "\"");
  if (!ask.Map) ForfeitAbandonedBattle(context);
  if (ask.Refresh && !ask.AdWatched) context.PayCumulativeCost(ask.Map ? "Replace_map" : "Replace_arena");
  if (ask.AdWatched) context.Count(Tasks::watchAds);
  bool isElsewhere = ask.Map && std::exchange(context.Account.PvpMission, ask.MissionId) != ask.MissionId;
  answer.Candidate = NextOpponent(context, ask.Arena, ask.Map ? ask.MissionId : "", ask.Refresh || isElsewhere);
}

void StartPvpMission(RequestContext& context, const StartPvpMissionRequest& ask, StartPvpMissionResponse& answer) {
  std::string place = PickBattlefield(context);
  answer.MissionTemplate = place;
  answer.EnvSetup = EnvironmentOf(context.Data, place);
  answer.PvpMissionId = ++context.Account.PvpMissionId;
  answer.Seed = context.Roll(1, 1'000'000);
  context.Account.ArenaFight = context.Data.Leagues.Contains(ask.Arena) ? ask.Arena : "";
  context.BeginBattle("pvp", context.Account.ArenaFight);
}

void FinishPvpMission(RequestContext& context, const FinishPvpMissionRequest& ask, FinishPvpMissionResponse& answer) {
  if (ask.PvpMissionId != context.Account.PvpMissionId) throw InvalidRequest("Invalid/No such battle is under way");
  CheckSignature(context, ask.Record, ask.BattleKey);
  bool isReal = context.EndBattle("pvp");
  context.Account.ArenaFight.clear();
  if (isReal) CountBattleEvents(context, ask.Record);
  bool isWon = isReal && IsWon(ask.Record, context.Data.Utils.SelectBattleSettings("", ask.Arena, "Pve", ""));
  FinishMatch(context, ask.Arena, isWon, answer);
  if (!isWon) return;
  const int* league = context.Profile.LeagueIndexes.Find(ask.Arena);
  auto level = size_t(league ? *league : 0);
  const auto& rewards = context.Data.PvpMissionRewards;
  float coins = (20 + 5 * float(level)) * context.Boost(Boosters::ARENA_GOLD);
  answer.Reward = {.Soft = int(coins),
                   .Experience = rewards.empty() ? 5 : rewards[std::min(level, rewards.size() - 1)].SummonerXp};
  context.GiveReward(answer.Reward);
  answer.slotId = AddArenaChest(context, answer.ChestType);
  context.Refresh();
}

void StartSyncPvpMission(RequestContext& context, const StartSyncPvpMissionRequest& ask,
                         StartSyncPvpMissionResponse& answer) {
  // Both players need the same game database.
  if (!context.OldWorldVersion.empty()) throw OutdatedRequest("STR_WARNING_VERSION_CHANGED");
  if (!ask.Facebook) {
    std::string arena = ask.Arena.value_or(std::string(context.User.MainArena()));
    if (!context.Data.Leagues.Contains(arena)) throw InvalidRequest("Invalid/There is no arena \"" + arena + "\"");
    answer.BattleUrl = context.FindMatch(arena);
  } else if (!context.Account.Logins.Contains("facebook")) {
    // The game then signs in again, which tells this server the player's id in that network.
    answer.ExpiredFacebookToken = true;
  } else if (FriendsOf(context).empty()) {
    answer.NoFacebookFriends = true;
  } else {
    answer.BattleUrl = context.FindMatch("");
  }
}

void CancelSyncPvpMission(RequestContext& context, const CancelSyncPvpMissionRequest&) { context.CancelMatch(); }

void GetLeaderboard(RequestContext& context, const GetLeaderboardRequest& ask, GetLeaderboardResponse& answer) {
  std::string arena = ask.Arena.value_or(std::string(context.User.MainArena()));
  if (!ask.Event && !context.Data.Leagues.Contains(arena))
    throw InvalidRequest("Invalid/There is no arena \"" + arena + "\"");
  const int* own = context.Profile.LeagueIndexes.Find(arena);
  Leaderboard ladder = ask.Event                                     ? Leaderboard::OfEvent(context, *ask.Event)
                       : ask.Leaderboard == LeaderboardTypes::League ? Leaderboard::OfLeague(context, arena, ask.League)
                       : ask.Leaderboard == LeaderboardTypes::Cohort
                           ? Leaderboard::OfLeague(context, arena, own ? *own : 0)
                           : Leaderboard::OfArena(context, arena);
  if (!ask.Event) ladder.UpdateScore(context, context.Profile.Trophies.GetOrAdd(arena));
  ladder.Show(context, answer);
  if (ask.PositionOnly) answer.Records.clear();
}

}  // namespace

void ActionHandlers::AddBattleHandlers() {
  On(StartMission);
  On(FinishMission);
  On(DoMission);
  On(FinishMapLeague);
  On(GetPvpCandidate);
  On(StartPvpMission);
  On(FinishPvpMission);
  On(StartSyncPvpMission);
  On(CancelSyncPvpMission);
  On(GetLeaderboard);
}

}  // namespace Server
